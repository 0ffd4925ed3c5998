import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { show } from '../../../testing/screen'
import { server, setUpServer, signIn } from '../../../testing/server'
import { OwnerUpdateSheet } from './OwnerUpdateSheet'

setUpServer()

const send = () => fireEvent.press(screen.getByRole('button', { name: 'Send update to broker' }))
const updates = () => [...server.world.firstResults.keys()].filter((name) => name.includes('/update '))

test('an update whose answer was lost is sent again as the same one, a changed one as another', async () => {
  await signIn('owner@aravali.example')
  const onSaved = jest.fn()
  const item = { id: 'inv-1', ownerReport: { status: 'UPCOMING' } }
  show(<OwnerUpdateSheet item={item} onClose={() => {}} onSaved={onSaved} />)
  send()
  expect(await screen.findByText('Choose the date the property becomes available')).toBeTruthy()

  fireEvent.press(screen.getByRole('button', { name: 'Availability' }))
  fireEvent.press(screen.getByText('Rented'))
  const lost = { path: '/owner/properties/*/update', cut: 'after' } as const
  server.disturb(lost)
  send()
  await screen.findByRole('alert')
  server.disturb(lost)
  send()
  await waitFor(() => expect(server.world.troubles).toEqual([]))
  await screen.findByRole('alert')
  expect(updates()).toHaveLength(1)

  fireEvent.changeText(screen.getByLabelText('Note for your broker'), 'Keys are with the guard')
  // A finger that trembles.
  act(() => {
    send()
    send()
  })
  await waitFor(() => expect(onSaved).toHaveBeenCalled())
  expect(updates()).toHaveLength(2)
})
