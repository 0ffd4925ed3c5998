import { act, render, waitFor } from '@testing-library/react-native'
import { setForeground } from '@/device/appState.node'
import { navigate, screens } from '@/device/navigation.node'
import { clearSharedItems, share } from '@/device/sharedContent.node'
import { authStore, type Session } from '@/session/store'
import { pageOfLeftPhoto } from '@/ui/leftPhoto'
import { Arrivals } from './Arrivals'

jest.mock('expo-router', () => ({
  useUnstableGlobalHref: () => '/home',
  useRootNavigationState: () => ({ key: 'root' }),
}))

jest.mock('@/ui/leftPhoto')
const leftPhoto = jest.mocked(pageOfLeftPhoto).mockResolvedValue(undefined)

beforeEach(() => {
  screens.length = 0
})

const text = (value: string) => ({ shareType: 'text', value })

test('a share leads to its page at the start and at every return, but to a refused one only once', () => {
  share(text('3 BHK Sector 45'))
  render(<Arrivals />)
  expect(screens).toEqual(['/handle-share'])

  // It could not be stored, and the person went back to work.
  navigate('/leads')
  const comeBack = () => act(() => setForeground(true))
  comeBack()
  expect(screens.at(-1)).toBe('/leads')
  share(text('Rent 45k'))
  comeBack()
  expect(screens.at(-1)).toBe('/handle-share')

  navigate('/leads')
  clearSharedItems()
  comeBack()
  share(text('Rent 45k'))
  comeBack()
  expect(screens.at(-1)).toBe('/handle-share')
})

test('whoever took a photo that never arrived stands on its page again', async () => {
  leftPhoto.mockResolvedValue('/inspection/t1?kind=MOVE_OUT')
  render(<Arrivals />)
  const user = { id: 'asha', role: 'BROKER_AGENT', organization: null }
  await act(() => authStore.set({ accessToken: 'a', refreshToken: 'r', user } as unknown as Session))
  await waitFor(() => expect(screens).toEqual(['/inspection/t1?kind=MOVE_OUT']))
})
