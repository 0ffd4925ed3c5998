import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { InventoryRecord } from '@/domain'
import { Button, Icon, openWebPage, Photo, PhotoPager, Row, Txt, useTheme } from '@/ui'
import { NativePropertyMedia } from '../NativePropertyMedia'
import { QueuedPhotos } from '../QueuedPhotos'
import type { PhotoWorkState } from './usePhotoWork'

type PhotosProps = { record: InventoryRecord; work: PhotoWorkState }

/** The property's photos across the whole width, with the agents' cover marked and chosen among them. */
export function PhotoHero({ record, work }: PhotosProps) {
  const { c } = useTheme()
  const [index, setIndex] = useState(0)
  const { photos } = work
  const cover = record.agentCoverPhotoUrl
  if (work.isFirst) return <FirstPhoto work={work} />
  if (!photos.length) return cover ? <CoverOnly url={cover} /> : null

  const at = Math.min(index, photos.length - 1)
  const shown = photos[at]!
  const isCover = shown === cover
  return (
    <View>
      <View style={{ backgroundColor: c.surface2 }}>
        <PhotoPager
          photos={photos}
          height={290}
          index={at}
          onIndex={setIndex}
          label="Property photo"
          instead={<NoPicture />}
        />
      </View>
      {work.mayBeCover(shown) ? (
        <Row style={[styles.cover, { backgroundColor: c.surface, borderColor: c.line }]}>
          {isCover ? (
            <Row gap={5}>
              <Icon name="star" size={14} color="warning" filled />
              <Txt v="caption" color="muted">
                Agent cover photo
              </Txt>
            </Row>
          ) : null}
          <Button
            size="sm"
            variant="ghost"
            icon={isCover ? undefined : 'star'}
            title={isCover ? 'Remove agent cover photo' : `Set photo ${at + 1} as agent cover`}
            color={c.brand}
            disabled={work.coverBusy}
            onPress={() => work.setCover(isCover ? null : shown)}
            style={styles.end}
          />
        </Row>
      ) : null}
    </View>
  )
}

const AddPhoto = ({ work }: { work: PhotoWorkState }) => (
  <Button
    title="Add property photo"
    icon="image-plus"
    variant="secondary"
    loading={work.adding}
    disabled={!work.canAdd}
    onPress={work.add}
  />
)

function FirstPhoto({ work }: { work: PhotoWorkState }) {
  const { c } = useTheme()
  return (
    <View style={[styles.first, { backgroundColor: c.brandSoft }]}>
      <Icon name="images" size={34} color="brand" />
      <AddPhoto work={work} />
    </View>
  )
}

const NoPicture = () => (
  <View style={styles.missing}>
    <Icon name="image" size={30} color="subtle" />
  </View>
)

/** Agents who may not see the photos see the one that an admin chose for them. */
function CoverOnly({ url }: { url: string }) {
  const { c } = useTheme()
  return (
    <View>
      <View style={[styles.only, { backgroundColor: c.surface2 }]}>
        <Photo url={url} width={1200} whole label="Property cover photo" instead={<NoPicture />} />
      </View>
      <Row style={[styles.cover, { backgroundColor: c.surface, borderColor: c.line }]}>
        <Txt v="caption" color="muted">
          Property cover photo
        </Txt>
      </Row>
    </View>
  )
}

/** More photos, and the videos. */
export function PhotoWork({ record, work }: PhotosProps) {
  const videos = record.videoUrls ?? []
  return (
    <>
      {work.isFirst ? null : (
        <>
          {work.hasRoom ? <AddPhoto work={work} /> : null}
          <QueuedPhotos propertyId={record.id} />
        </>
      )}
      {work.mayExtract ? (
        <NativePropertyMedia
          extractionOnly
          photos={work.photos}
          disabled={work.extractionOff}
          onUploading={work.setUploading}
          onAddExtracted={work.addExtracted}
        />
      ) : null}
      {videos.map((url, index) => (
        <Button
          key={url}
          variant="dark"
          title="▶ Watch Property Video"
          accessibilityLabel={videos.length > 1 ? `Watch Property Video ${index + 1}` : undefined}
          onPress={() => openWebPage(url)}
        />
      ))}
    </>
  )
}

const styles = StyleSheet.create({
  cover: { minHeight: 44, paddingHorizontal: 16, borderBottomWidth: 1 },
  end: { marginLeft: 'auto', paddingHorizontal: 0 },
  only: { aspectRatio: 1.5 },
  first: { height: 170, alignItems: 'center', justifyContent: 'center', gap: 14 },
  missing: { flex: 1, alignItems: 'center', justifyContent: 'center' },
})
