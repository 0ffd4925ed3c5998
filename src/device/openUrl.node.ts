export const openedUrls: string[] = []

export async function openUrl(url: string): Promise<boolean> {
  openedUrls.push(url)
  return false
}

export async function openSettings(): Promise<void> {
  openedUrls.push('app-settings:')
}
