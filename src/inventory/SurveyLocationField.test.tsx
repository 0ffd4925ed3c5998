import { fireEvent, screen, waitFor } from '@testing-library/react-native'
import { show } from '../../testing/screen'
import { SurveyLocationField } from './SurveyLocationField'

test('a form that has closed the field during a fix can be saved afterwards', async () => {
  const onReading = jest.fn()
  const { unmount } = show(<SurveyLocationField onChange={() => {}} onReading={onReading} />)
  fireEvent.press(screen.getByRole('button', { name: 'Use current location' }))
  expect(onReading).toHaveBeenLastCalledWith(true)
  unmount()
  await waitFor(() => expect(onReading).toHaveBeenLastCalledWith(false))
})
