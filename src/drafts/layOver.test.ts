import { layOver } from './layOver'

const base = {
  monthlyRent: 18_000,
  notes: 'Old',
  photoUrls: ['a', 'b'],
  details: { petFriendly: true, lift: 1 },
  contacts: [{ name: 'Mrs Gill', phone: '1' }],
  revision: 1,
}

it.each([
  ['only theirs', {}, { notes: 'New' }, { notes: 'New' }, []],
  ['only mine', { notes: 'Mine' }, {}, { notes: 'Mine' }, []],
  ['the same number, typed', { monthlyRent: '18000' }, { monthlyRent: 20_000 }, { monthlyRent: 20_000 }, []],
  ['both', { notes: 'Mine' }, { notes: 'New' }, { notes: 'Mine' }, ['notes']],
  ['a cleared field', { notes: '' }, { monthlyRent: 1 }, { notes: '', monthlyRent: 1 }, []],
  [
    'details one by one',
    { details: { petFriendly: false, lift: 1 } },
    { details: { petFriendly: true, lift: 2 } },
    { details: { petFriendly: false, lift: 2 } },
    [],
  ],
  [
    'photos added and removed on both sides',
    { photoUrls: ['b', 'mine'] },
    { photoUrls: ['a', 'theirs'] },
    { photoUrls: ['mine', 'theirs'] },
    [],
  ],
  [
    'a contact in the same place',
    { contacts: [{ name: 'Mrs Gill', phone: '2' }] },
    { contacts: [{ name: 'Gill', phone: '1' }] },
    { contacts: [{ name: 'Gill', phone: '2' }] },
    [],
  ],
  [
    'a longer list of contacts',
    { contacts: [...base.contacts, { name: 'Guard' }] },
    { contacts: [{ name: 'Gill', phone: '1' }] },
    { contacts: [...base.contacts, { name: 'Guard' }] },
    ['contacts'],
  ],
])('lays my changes over the record as it is now: %s', (_, mine, theirs, result, clashes) => {
  const now = { ...base, ...theirs, revision: 2 }
  expect(layOver({ ...base, ...mine }, base, now)).toEqual({
    values: { ...base, ...result, revision: 2 },
    clashes,
  })
})

it('takes a record without a base for changes only', () => {
  const changes = { notes: null, photoUrls: ['a'], details: { lift: 2 } }
  expect(layOver(changes, undefined, base)).toEqual({
    values: { ...base, ...changes, details: { petFriendly: true, lift: 2 } },
    clashes: ['notes', 'photoUrls', 'lift'],
  })
})
