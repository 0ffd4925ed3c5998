import { Image } from 'expo-image'
import { type ReactNode, useState } from 'react'
import { StyleSheet } from 'react-native'
import { img } from '@/session/uploads'

type PhotoProps = {
  url?: string | null
  /** The width to ask the server for. */
  width: number
  /** Stands there when there is no picture, or it cannot be had. */
  instead?: ReactNode
  label?: string
}

/** A picture that fills its parent, which gives it size, corners and the colour behind it while it loads. */
export function Photo({ url, width, instead = null, label }: PhotoProps) {
  const [failed, setFailed] = useState<string>()
  if (!url || failed === url) return instead
  return (
    <Image
      source={{ uri: img(url, width) }}
      contentFit="cover"
      transition={250}
      recyclingKey={url}
      accessibilityLabel={label}
      onError={() => setFailed(url)}
      style={StyleSheet.absoluteFill}
    />
  )
}
