import { render, screen } from '@testing-library/react-native'
import { Image } from 'expo-image'
import { API_URL } from '@/device/settings'
import { SourceImage } from './SourceImage'

test.each([
  ['its own media', `${API_URL}/imports/7/source?entryId=3`, 'secret', { Authorization: 'Bearer secret' }],
  ['its own media, signed out', `${API_URL}/imports/7/source?entryId=3`, null, undefined],
  ['another path', `${API_URL}/leads/7`, 'secret', undefined],
  ['another host', 'https://elsewhere.test/api/imports/7/source', 'secret', undefined],
])('the token goes to the API for %s as it should', (_what, uri, token, headers) => {
  render(<SourceImage uri={uri} token={token} />)
  const picture = screen.UNSAFE_getByType(Image)
  expect(picture.props.source).toEqual({ uri, headers })
  expect(picture.props.cachePolicy).toBe('none')
})
