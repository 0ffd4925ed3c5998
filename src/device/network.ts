import { addNetworkStateListener } from 'expo-network'

/** Tells the listener when the phone has lost its way to the internet, found one or changed to another. */
export function onNetworkChange(listener: () => void): () => void {
  let known = ''
  // The system also reports every change of the signal's strength, and at first how things stand.
  const subscription = addNetworkStateListener(({ type, isInternetReachable }) => {
    const state = `${type} ${isInternetReachable}`
    const isNews = known ? state !== known : !isInternetReachable
    known = state
    if (isNews) listener()
  })
  return () => subscription.remove()
}
