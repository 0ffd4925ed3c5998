import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { privateDraftDatabase } from '@/session/database'
import { queryClient } from '@/session/queryClient'
import { show } from '../../../testing/screen'
import { server, setUpServer, signIn } from '../../../testing/server'
import { ImportReview } from './ImportReview'

jest.mock('expo-router', () => ({
  useNavigation: () => ({ isFocused: () => true }),
  useLocalSearchParams: () => ({ id: 'import-1' }),
  usePathname: () => '/import-review',
}))

setUpServer()

const press = async (name: string) => {
  const button = await screen.findByRole('button', { name, disabled: false })
  await act(async () => fireEvent.press(button))
}
const entry = () => server.world.imports.find(({ id }) => id === 'import-1')!.entries[0]!

test('an open review stays as it is while a colleague saves, and is laid over the colleague’s afterwards', async () => {
  await (await privateDraftDatabase()).execAsync('DELETE FROM local_mutations')
  await signIn('admin@aravali.example')
  show(<ImportReview />)
  await press('Review source & fields')
  fireEvent.changeText(await screen.findByLabelText('House / plot no.'), '1204')

  const [found] = entry().extracted
  const theirs = { ...found!, inventory: { ...found!.inventory, floor: '2' } }
  Object.assign(entry(), { extracted: [theirs], updatedAt: new Date().toISOString() })
  await act(() => queryClient.refetchQueries({ queryKey: ['import'] }))
  expect(screen.getByLabelText('House / plot no.')).toHaveProp('value', '1204')
  expect(screen.getByLabelText('Floor')).toHaveProp('value', '')
  await press('Save review')
  await screen.findByRole('alert')
  expect(entry().extracted).toEqual([theirs])

  await press('Collapse')
  await press('Review source & fields')
  await screen.findByText(/This record was changed meanwhile/)
  expect(screen.getByLabelText('Floor')).toHaveProp('value', '2')
  await press('Save review')
  await screen.findByText('Review saved')
  expect(entry().extracted[0]?.inventory).toMatchObject({ houseNo: '1204', floor: '2', monthlyRent: 42_000 })

  await press('Ignore unrelated source')
  await waitFor(() => expect(entry().reviewState).toBe('IGNORED'))
  await screen.findByText('No entries match this view.')
})

test('an approval that arrived though its answer was lost leaves no draft behind', async () => {
  const database = await privateDraftDatabase()
  await database.execAsync('DELETE FROM local_mutations')
  await signIn('admin@aravali.example')
  show(<ImportReview />)
  await press('Review source & fields')
  server.disturb({ path: '/imports/entries/*', cut: 'after' })
  await press('Ignore unrelated source')
  await screen.findByRole('alert')
  expect(entry().reviewState).toBe('IGNORED')

  await act(() => queryClient.refetchQueries({ queryKey: ['import'] }))
  const states = async () =>
    (await database.getAllAsync<{ state: string }>('SELECT state FROM local_mutations')).map(
      ({ state }) => state,
    )
  await waitFor(async () => expect(await states()).toEqual(['SYNCED']))
})
