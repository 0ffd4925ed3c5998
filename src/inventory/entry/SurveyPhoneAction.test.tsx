import { fireEvent, screen } from '@testing-library/react-native'
import { show } from '../../../testing/screen'
import { setUpServer, signIn } from '../../../testing/server'
import { SurveyPhoneAction } from './SurveyPhoneAction'

setUpServer()

test('a house that was begun in one sector is never filed in another', async () => {
  await signIn('agent@aravali.example')
  const openIn = async (sector: string) => {
    const { unmount } = show(<SurveyPhoneAction allowed sector={sector} />)
    fireEvent.press(screen.getByRole('button', { name: 'Add survey phone' }))
    return { unmount, house: await screen.findByLabelText('House / plot no.') }
  }
  const first = await openIn('Sector 45')
  fireEvent.changeText(first.house, '88-K')
  first.unmount()

  const other = await openIn('Sector 23A')
  expect(other.house.props.value).toBe('')
  other.unmount()

  expect((await openIn('Sector 45')).house.props.value).toBe('88-K')
})
