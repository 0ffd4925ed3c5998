/** The connectors that are set up on the phone; the others have their forms in the web workspace. */
export const PHONE_CONNECTORS = ['housing_api', 'whatsapp', 'textbee', 'gmail']

const GOOGLE_SIGN_IN = 'https://accounts.google.com'

/** Google's page on which the firm lets its mailbox be read. No other page may ask for that. */
export function consentPage(address: string): string {
  const { origin, href } = new URL(address)
  if (origin !== GOOGLE_SIGN_IN) throw new Error('Invalid authorization destination')
  return href
}
