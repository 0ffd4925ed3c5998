import { Image } from 'expo-image'
import { ImageManipulator, SaveFormat } from 'expo-image-manipulator'

/** Writes a copy, of this width where one is given, and tells its address. */
export async function resizeImage(
  uri: string,
  width: number | undefined,
  quality: number,
  type: 'image/jpeg' | 'image/png' = 'image/jpeg',
): Promise<string> {
  const whole = ImageManipulator.manipulate(uri)
  const work = width ? whole.resize({ width }) : whole
  const image = await work.renderAsync().catch((error) => {
    // A browser that can't read a photo, as most an iPhone's, gives no error.
    throw error instanceof Error ? error : new Error('Choose a supported file type')
  })
  const format = type === 'image/png' ? SaveFormat.PNG : SaveFormat.JPEG
  const { uri: copy } = await image.saveAsync({ format, compress: quality })
  // A dozen open pictures of a camera are more than a small phone's memory.
  image.release()
  work.release()
  return copy
}

/** Forgets every picture that was shown. */
export async function forgetPictures(): Promise<void> {
  await Promise.all([Image.clearMemoryCache(), Image.clearDiskCache()])
}
