import { useLocalSearchParams } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { untranslated } from '@/domain'
import { Button, Empty, Header, PhotoPager, QueryState, Row, Screen, Txt } from '@/ui'
import { isGalleryToken, type PublicPhotoGallery, usePublicPhotoGallery } from './queries'

/** The public page behind a shared link to a property's photos. The token is the secret part of that link. */
export function PropertyPhotoGallery() {
  const { token } = useLocalSearchParams<{ token: string }>()
  const gallery = usePublicPhotoGallery(token)
  return (
    <Screen scroll={false} padded={false}>
      <Header title="Property photos" />
      {isGalleryToken(token) ? (
        <QueryState query={gallery} style={styles.error} />
      ) : (
        <Empty icon="image-off" title="Photo gallery not found." />
      )}
      {gallery.data ? <Gallery {...gallery.data} /> : null}
    </Screen>
  )
}

function Gallery({ caption, photos }: PublicPhotoGallery) {
  const [index, setIndex] = useState(0)
  const last = photos.length - 1
  return (
    <Screen padded={false} edges={['bottom']} contentStyle={styles.gallery}>
      <PhotoPager
        photos={photos}
        height={360}
        index={index}
        onIndex={setIndex}
        label="Property photo"
        uncropped
        fallback={<Empty icon="image-off" title="This property has no photos yet." />}
      />
      {photos.length ? (
        <Row gap={12} style={styles.inset}>
          <Button
            repeats
            size="sm"
            title="Previous"
            icon="chevron-left"
            variant="secondary"
            disabled={index <= 0}
            onPress={() => setIndex(index - 1)}
            style={styles.turn}
          />
          <Txt v="title" color="muted">{`${index + 1} / ${photos.length}`}</Txt>
          <Button
            repeats
            size="sm"
            title="Next"
            variant="secondary"
            disabled={index >= last}
            onPress={() => setIndex(index + 1)}
            style={styles.turn}
          />
        </Row>
      ) : null}
      <View style={styles.inset}>
        <Txt selectable style={styles.caption}>
          {untranslated(caption)}
        </Txt>
      </View>
    </Screen>
  )
}

const styles = StyleSheet.create({
  error: { padding: 16 },
  gallery: { gap: 16, paddingBottom: 24 },
  inset: { paddingHorizontal: 16 },
  turn: { flex: 1 },
  caption: { lineHeight: 26 },
})
