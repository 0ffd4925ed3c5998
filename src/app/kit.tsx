import { Redirect } from 'expo-router'

// The bundler drops the branch, and with it the gallery, from release builds.
const Gallery =
  __DEV__ || process.env.EXPO_PUBLIC_KIT === '1' ? require('@/ui/gallery/Gallery').Gallery : undefined

/** For looking at the UI kit during development. */
export default function Kit() {
  return Gallery ? <Gallery /> : <Redirect href="/" />
}
