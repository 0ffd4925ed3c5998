import { Redirect, useLocalSearchParams } from 'expo-router'

// The bundler drops the branches, and with them the samples, from release builds.
const Gallery =
  __DEV__ || process.env.EXPO_PUBLIC_KIT === '1' ? require('@/ui/gallery/Gallery').Gallery : undefined
const LedgerSample =
  __DEV__ || process.env.EXPO_PUBLIC_KIT === '1'
    ? require('@/inventory/ledger/LedgerSample').LedgerSample
    : undefined

/** For looking at the UI kit during development. */
export default function Kit() {
  const { ledger } = useLocalSearchParams()
  if (!Gallery) return <Redirect href="/" />
  return ledger ? <LedgerSample bare={ledger === 'bare'} /> : <Gallery />
}
