import { fireEvent, screen, waitFor } from '@testing-library/react-native'
import { show } from '../../../testing/screen'
import { server, setUpServer, signIn } from '../../../testing/server'
import { AddLead } from './AddLead'

jest.mock('expo-router', () => ({
  useNavigation: () => ({ isFocused: () => true }),
  usePathname: () => '/add-lead',
}))

setUpServer()

const type = (field: string, text: string) => fireEvent.changeText(screen.getByLabelText(field), text)
const textIn = (field: string) => screen.getByLabelText(field).props.value

test('a lead that was half written down is still there at the next visit, until it is saved', async () => {
  await signIn('admin@aravali.example')
  const left = show(<AddLead />)
  type('नाम *', 'Meera Iyer')
  type('Notes', 'Wants a balcony')
  left.unmount()

  const next = show(<AddLead />)
  await screen.findByText('Draft restored')
  expect(textIn('Notes')).toBe('Wants a balcony')
  type('Mobile *', '9810012345')
  fireEvent.press(screen.getByText('Lead save करें'))
  await waitFor(() => expect(server.world.leads.some(({ name }) => name === 'Meera Iyer')).toBe(true))
  await waitFor(() => expect(textIn('नाम *')).toBe(''))
  next.unmount()

  show(<AddLead />)
  await screen.findByText('Auto / मुझे')
  expect(screen.queryByText('Draft restored')).toBeNull()
})
