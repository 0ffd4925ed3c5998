import { act, render, waitFor } from '@testing-library/react-native'
import { setForeground } from '@/device/appState.node'
import { navigate, screens } from '@/device/navigation.node'
import { clearSharedItems, share } from '@/device/sharedContent.node'
import type { To } from '@/domain'
import { authStore, type Session } from '@/session/store'
import { pageOfLeftPhoto } from '@/ui/leftPhoto'
import { Arrivals } from './Arrivals'
import { LAST_PAGE, redirectSystemPath } from './lastPage'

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

test('whoever comes back to an app that Android has ended stands where they were', async () => {
  render(<Arrivals />)
  const restored = () => redirectSystemPath({ path: LAST_PAGE, initial: true })
  for (const [left, found] of [
    ['/login?codeFor=asha%40aravali.example', '/login?codeFor=asha%40aravali.example'],
    ['/home', '/'],
  ]) {
    navigate(left as To)
    act(() => setForeground(false))
    await waitFor(async () => expect(await restored()).toBe(found))
  }
  expect(redirectSystemPath({ path: LAST_PAGE, initial: false })).toBe('/')
})

test('whoever took a photo that never arrived stands on its page again', async () => {
  leftPhoto.mockResolvedValue('/inspection/t1?kind=MOVE_OUT')
  render(<Arrivals />)
  const user = { id: 'asha', role: 'BROKER_AGENT', organization: null }
  await act(() => authStore.set({ accessToken: 'a', refreshToken: 'r', user } as unknown as Session))
  await waitFor(() => expect(screens).toEqual(['/inspection/t1?kind=MOVE_OUT']))
})
