import { GoogleSignin } from '@react-native-google-signin/google-signin'

export type GoogleClients = { webClientId?: string; androidClientId?: string; iosClientId?: string }

/** Only a browser comes back from Google through an address. */
export const finishPendingSignIn = () => {}

/** Asks for a Google account; null when the person changes their mind. */
export async function askGoogleIdToken({ webClientId, iosClientId }: GoogleClients): Promise<string | null> {
  // The phone's own client is known by the app's signature; the token is issued for the server's.
  GoogleSignin.configure({ webClientId, iosClientId })
  await GoogleSignin.hasPlayServices({ showPlayServicesUpdateDialog: true })
  // Otherwise the last account is taken without asking.
  await GoogleSignin.signOut()
  const { type, data } = await GoogleSignin.signIn()
  if (type !== 'success') return null
  if (!data.idToken) throw new Error('Google sign-in failed')
  return data.idToken
}
