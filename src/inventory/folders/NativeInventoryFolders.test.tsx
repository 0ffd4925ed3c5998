import { act, fireEvent, screen, waitFor } from '@testing-library/react-native'
import { DeviceEventEmitter, ScrollView } from 'react-native'
import { cacheDirectory, writeBytes } from '@/device/files'
import { inventoryMonth } from '@/domain'
import { saveSetting } from '@/session/database'
import { queryClient } from '@/session/queryClient'
import { accountScope } from '@/session/store'
import { useToasts } from '@/ui'
import { show } from '../../../testing/screen'
import { server, setUpServer, signIn } from '../../../testing/server'
import { entryPlace } from '../entry/surveyEntry'
import { NativeInventoryFolders } from './NativeInventoryFolders'

jest.mock('expo-router', () => ({ useIsFocused: () => true, usePathname: () => '/broker/inventory' }))

setUpServer()

/** The second of two quick taps opens no folder. */
const aMoment = () => act(() => new Promise((later) => setTimeout(later, 500)))

test('a survey goes on in its folder after the phone has closed the app behind the camera', async () => {
  await signIn('agent@aravali.example')
  const place = entryPlace('survey-photo:', { sector: 'Sector 46' })
  await writeBytes(`${cacheDirectory}ImagePicker/camera.jpeg`, new Uint8Array([0xff, 0xd8, 0xff]))
  await saveSetting('camera', JSON.stringify({ account: accountScope(), place, page: '', at: 0 }))
  show(<NativeInventoryFolders />)
  await screen.findByRole('button', { name: 'Sector 46' })
  const sent = () => server.world.requests.some(({ path }) => path === '/inventory/survey-photo')
  await waitFor(() => expect(sent()).toBe(true))
})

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
  await aMoment()
  // Quick also on a busy machine: no time passes between the two.
  const clock = jest.spyOn(performance, 'now').mockReturnValue(performance.now())
  await tap()
  await tap()
  clock.mockRestore()
  expect(counts()).toEqual(rooms)
})

test('a folder begins at its top, and so does the one that the back button leads to', async () => {
  await signIn('admin@aravali.example')
  show(<NativeInventoryFolders />)
  const list = () => screen.UNSAFE_getAllByType(ScrollView).find(({ props }) => !props.horizontal)!
  const folder = (await screen.findAllByText(/^\d+ propert(y|ies)$/))[0]!
  const scrollTo = jest.spyOn(list().instance, 'scrollTo')
  await aMoment()
  const ways = [() => fireEvent.press(folder), () => DeviceEventEmitter.emit('hardwareBackPress')]
  for (const go of ways) {
    scrollTo.mockClear()
    await act(async () => go())
    expect(scrollTo).toHaveBeenLastCalledWith(expect.objectContaining({ y: 0 }))
  }
})

test('a past month stays shut, and says where its homes are', async () => {
  await signIn('admin@aravali.example')
  const { inventory } = server.world
  const home = inventory.find(({ directoryMonth }) => directoryMonth === inventoryMonth())!
  inventory.push({ ...home, id: 'home-of-2020', directoryMonth: '2020-01' })
  queryClient.clear()
  show(<NativeInventoryFolders />)
  fireEvent.press(await screen.findByText('January 2020'))
  expect(useToasts.getState().items.at(-1)?.text).toMatch(/in All Inventory\.$/)
})
