export async function scanDocument(_options: { maxPages: number; quality: number }): Promise<string[]> {
  throw new Error('A browser has no document scanner.')
}
