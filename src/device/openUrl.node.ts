export const openedUrls: string[] = []

export async function openUrl(url: string): Promise<void> {
  openedUrls.push(url)
}

export const openSettings = (): Promise<void> => openUrl('app-settings:')
