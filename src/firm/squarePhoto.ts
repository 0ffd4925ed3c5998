import { resizeImage } from '@/device/images'
import { assertAccountContext, captureAccountContext } from '@/session/store'
import { pickFromLibrary } from '@/ui'

/** A square picture from the phone, for a person or a firm; nothing when none was chosen. */
export async function pickSquarePhoto(): Promise<string | undefined> {
  const account = captureAccountContext()
  const { assets } = await pickFromLibrary({
    mediaTypes: ['images'],
    allowsEditing: true,
    aspect: [1, 1],
    quality: 0.9,
  })
  const picture = assets?.[0] && (await resizeImage(assets[0].uri, 600, 0.85))
  assertAccountContext(account)
  return picture
}
