export const sharedPhotos: { uris: string[]; title: string; caption: string }[] = []

export const photoShare = {
  async sharePhotos(uris: string[], title: string, caption: string): Promise<void> {
    sharedPhotos.push({ uris, title, caption })
  },
}
