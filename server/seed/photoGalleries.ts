interface PhotoGallery {
  /** Whoever has it sees the photos. */
  token: string
  firmId: string
  inventoryId: string
}

/** Photo pages that were sent to clients. */
export const seedPhotoGalleries = () => ({
  photoGalleries: [
    { token: '5ee4'.repeat(12), firmId: 'firm-aravali', inventoryId: 'listed-1' },
  ] as PhotoGallery[],
})
