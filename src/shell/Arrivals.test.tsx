import { act, render } from '@testing-library/react-native'
import { setForeground } from '@/device/appState.node'
import { navigate, screens } from '@/device/navigation.node'
import { clearSharedItems, share } from '@/device/sharedContent.node'
import { Arrivals } from './Arrivals'

jest.mock('expo-router', () => ({
  useUnstableGlobalHref: () => '/home',
  useRootNavigationState: () => ({ key: 'root' }),
}))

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
