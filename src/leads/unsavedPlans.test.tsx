import { act, fireEvent, screen } from '@testing-library/react-native'
import { authStore } from '@/session/store'
import { show } from '../../testing/screen'
import { setUpServer, signIn } from '../../testing/server'
import { LeadDetail } from './lead/LeadDetail'
import { ScheduleVisit } from './visits/ScheduleVisit'

jest.mock('expo-router', () => ({
  useLocalSearchParams: () => ({ id: 'lead-2' }),
  useNavigation: () => ({ isFocused: () => true }),
  usePathname: () => '/lead',
}))

setUpServer()

test.each([
  { Page: ScheduleVisit, field: /^Meeting Point/ },
  { Page: LeadDetail, field: /^क्या बात करनी है/, opens: 'Schedule follow-up' },
])('$Page.name: a plan ends with its page, but not when new rights begin that anew', async (plan) => {
  const { Page, field, opens } = plan
  const open = async () => {
    show(<Page />)
    if (opens) fireEvent.press(await screen.findByRole('button', { name: opens }))
    return screen.findByLabelText(field)
  }
  await signIn('admin@aravali.example')
  fireEvent.changeText(await open(), 'Gate 2')
  const session = authStore.get()!
  const user = { ...session.user, rolePermissions: ['inventory:view', 'leads:view', 'leads:create'] }
  await act(() => authStore.set({ ...session, user }))
  screen.unmount()
  expect(await open()).toHaveProp('value', 'Gate 2')
  screen.unmount()
  expect(await open()).toHaveProp('value', '')
})
