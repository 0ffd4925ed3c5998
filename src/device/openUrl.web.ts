export async function openUrl(url: string): Promise<void> {
  window.open(url, '_blank', 'noopener')
}

export async function openSettings(): Promise<void> {
  throw new Error('A browser keeps these settings beside the address bar.')
}
