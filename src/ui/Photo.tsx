import { Image } from 'expo-image'
import type { ReactNode } from 'react'
import { StyleSheet } from 'react-native'
import { useFileAddress } from '@/device/fileAddress'
import { useT } from '@/i18n/runtime'
import { pictureOf } from '@/session/phonePhotos'
import { img } from '@/session/uploads'
import { usePicture } from './usePicture'

type PhotoProps = {
  url?: string | null
  /** The width to ask the server for. */
  width: number
  /** Stands there when there is no picture. */
  instead?: ReactNode
  /** Stands there until the picture fades in; left out, the same. */
  waiting?: ReactNode
  label?: string
  /** Shows all of it instead of filling the place. */
  whole?: boolean
}

/** A picture that fills its parent, which gives it size and corners. */
export function Photo({ url, width, instead = null, waiting = instead, label, whole = false }: PhotoProps) {
  const { failed, onError } = usePicture(url)
  const t = useT()
  const address = useFileAddress(pictureOf(url ?? ''))
  if (!url || failed) return instead
  return (
    <>
      {whole ? null : waiting}
      <Image
        source={{ uri: img(address, width) }}
        contentFit={whole ? 'contain' : 'cover'}
        transition={250}
        recyclingKey={url}
        accessibilityLabel={t(label)}
        onError={onError}
        style={StyleSheet.absoluteFill}
      />
    </>
  )
}
