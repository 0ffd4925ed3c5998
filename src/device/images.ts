import { Image } from 'expo-image'
import { ImageManipulator, SaveFormat } from 'expo-image-manipulator'

/** Writes a copy of this width, as JPEG, and gives its address. */
export async function resizeImage(uri: string, width: number, quality: number): Promise<string> {
  const work = ImageManipulator.manipulate(uri).resize({ width })
  const image = await work.renderAsync()
  const { uri: copy } = await image.saveAsync({ format: SaveFormat.JPEG, compress: quality })
  // A dozen open pictures of a camera are more than a small phone's memory.
  image.release()
  work.release()
  return copy
}

/** Forgets every picture that was shown. */
export async function forgetPictures(): Promise<void> {
  await Promise.all([Image.clearMemoryCache(), Image.clearDiskCache()])
}
