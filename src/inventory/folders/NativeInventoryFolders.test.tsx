import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { show } from '../../../testing/screen'
import { setUpServer, signIn } from '../../../testing/server'
import { NativeInventoryFolders } from './NativeInventoryFolders'

jest.mock('expo-router', () => ({ useIsFocused: () => true, usePathname: () => '/broker/inventory' }))

setUpServer()

test('the second of two quick taps on a folder opens none of those in it', async () => {
  await signIn('admin@aravali.example')
  show(<NativeInventoryFolders />)
  const folders = () => screen.queryAllByText(/^\d+ propert(y|ies)$/)
  const counts = () => folders().map((folder) => folder.props.children)
  const tap = () => act(async () => fireEvent.press(folders()[0]!))
  await waitFor(() => expect(folders()).not.toHaveLength(0))
  const months = counts()
  await tap()
  await waitFor(() => expect([0, months.length]).not.toContain(folders().length))
  const rooms = counts()
  // By now the phone has what is in the month.
  await act(async () => fireEvent.press(screen.getByRole('button', { name: 'Current month' })))
  expect(counts()).toEqual(months)
  await act(() => new Promise((later) => setTimeout(later, 500)))
  await tap()
  await tap()
  expect(counts()).toEqual(rooms)
})
