import { fireEvent, screen, waitFor } from '@testing-library/react-native'
import { beginAt, navigate, openPage } from '@/device/navigation'
import { queryClient } from '@/session/queryClient'
import { show } from '../../testing/screen'
import { setUpServer, signIn } from '../../testing/server'
import { InventoryEditor } from './InventoryEditorForm'
import { inventoryRecordKey } from './queries'

jest.mock('expo-router', () => ({
  useFocusEffect: () => {},
  useLocalSearchParams: () => ({ id: 'inv-1' }),
  useNavigation: () => ({ isFocused: () => true }),
  usePathname: () => '/inventory-edit',
}))

setUpServer()

test('whoever changes a rent comes back to a page and a list that say the new one', async () => {
  await signIn('admin@aravali.example')
  const ledger = ['ledger', ''] as const
  queryClient.setQueryData(ledger, { pages: [{ items: [{ id: 'inv-0' }, { id: 'inv-1', monthlyRent: 1 }] }] })
  beginAt('/inventory/inv-1')
  navigate('/inventory-edit?id=inv-1')
  show(<InventoryEditor />)
  fireEvent.changeText(await screen.findByLabelText('Monthly rent ₹'), '71234')
  fireEvent.press(screen.getByRole('button', { name: 'Save property' }))
  await waitFor(() => expect(openPage()).toBe('/inventory/inv-1'))
  expect(queryClient.getQueryData(inventoryRecordKey('inv-1'))).toMatchObject({ monthlyRent: 71_234 })
  expect(queryClient.getQueryData(ledger)).toMatchObject({
    pages: [{ items: [{ id: 'inv-0' }, { monthlyRent: 71_234 }] }],
  })
})
