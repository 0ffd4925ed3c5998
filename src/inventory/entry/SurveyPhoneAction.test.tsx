import { fireEvent, screen, waitFor } from '@testing-library/react-native'
import { launchImageLibraryAsync } from 'expo-image-picker'
import { cacheDirectory, writeBytes } from '@/device/files'
import { decodeDraft, getLocalDraft, localDrafts } from '@/drafts/store'
import { useToasts } from '@/ui'
import { show } from '../../../testing/screen'
import { server, setUpServer, signIn, until } from '../../../testing/server'
import { SurveyPhoneAction } from './SurveyPhoneAction'

jest.mock('expo-image-picker', () => ({ launchImageLibraryAsync: jest.fn(), VideoExportPreset: {} }))

setUpServer()

const press = async (name: string) => {
  const [first] = await screen.findAllByRole('button', { name, disabled: false })
  fireEvent.press(first!)
}

test('a unit that is removed takes along what its photos say', async () => {
  await signIn('agent@aravali.example')
  show(<SurveyPhoneAction allowed sector="Sector 46" />)
  await press('Add survey phone')
  await press('+ Add unit')
  const huge = { uri: 'file:///huge.jpg', width: 1, height: 1, fileSize: 25 * 1024 * 1024 }
  jest.mocked(launchImageLibraryAsync).mockResolvedValueOnce({ canceled: false, assets: [huge] })
  await press('Upload photos')
  await screen.findByText('Selected file exceeds the 20 MB limit.')
  await press('Remove unit')
  expect(screen.queryByText('Selected file exceeds the 20 MB limit.')).toBeNull()
})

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

test('saving a house keeps the photos that were chosen from the video of each unit', async () => {
  await signIn('agent@aravali.example')
  show(<SurveyPhoneAction allowed sector="Sector 46" />)
  await press('Add survey phone')
  await press('+ Add unit')
  fireEvent.changeText(screen.getByLabelText('House / plot no.'), '88-K')
  fireEvent.changeText(screen.getByLabelText('Phone number 1'), '9810012345')
  for (const [at, configuration] of ['2 BHK', '3 BHK'].entries()) {
    fireEvent.press(screen.getAllByRole('button', { name: 'Configuration' })[at]!)
    fireEvent.press(screen.getByRole('radio', { name: configuration }))
    const uri = `${cacheDirectory}walk-${at}.mp4`
    await writeBytes(uri, new TextEncoder().encode('video'))
    const video = { uri, fileName: 'walk.mp4', width: 0, height: 0 }
    jest.mocked(launchImageLibraryAsync).mockResolvedValueOnce({ canceled: false, assets: [video] })
    await press('Extract photos from video')
    await until(() => server.world.requests.filter(({ path }) => path.endsWith('/start')).length > at)
    server.finishWork()
    await waitFor(() => expect(screen.getAllByText('Add selected photos')).toHaveLength(at + 1))
  }
  await press('Save to Survey')
  await until(() => useToasts.getState().items.some(({ text }) => text.startsWith('Survey phone saved')))
  const [row] = await localDrafts(null)
  const stored = decodeDraft((await getLocalDraft(row!.id))!)
  const photoUrls = expect.objectContaining({ length: 6 })
  expect(stored).toMatchObject({ units: [{ photoUrls }, { photoUrls }] })
})
