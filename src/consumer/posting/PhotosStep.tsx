import { View } from 'react-native'
import { useField } from '@/drafts/fields'
import { FormInput } from '@/drafts/formParts'
import { Button, Fields, PhotoGrid, Row, Txt } from '@/ui'
import type { makePhotoUploads } from './photoUploads'
import type { PostForm } from './postForm'

type PhotosStepProps = {
  form: PostForm
  uploads: ReturnType<typeof makePhotoUploads>
  /** Names what the photos are for. */
  place: string
}

export function PhotosStep({ form, uploads, place }: PhotosStepProps) {
  const photos = useField(form, 'photos')
  const waiting = photos.filter(({ state }) => state === 'waiting').length
  return (
    <>
      <Row wrap gap={12}>
        <Button title="Camera" icon="camera" onPress={() => uploads.take(place)} style={{ flex: 1 }} />
        <Button
          variant="secondary"
          title="Gallery"
          icon="image"
          onPress={uploads.choose}
          style={{ flex: 1 }}
        />
      </Row>
      <Txt v="small" color="muted">
        अच्छी रोशनी वाली 5+ photos ज़्यादा enquiries लाती हैं। पहली photo cover बनेगी (★ दबाकर बदलें)।
      </Txt>
      {waiting ? (
        <View style={{ gap: 8 }}>
          <Txt v="small" color="warning" accessibilityLiveRegion="polite">
            Connection टूट गया। Photos यहीं हैं और connection आते ही अपने-आप जाएँगी।
          </Txt>
          <Button
            size="sm"
            variant="secondary"
            icon="refresh-cw"
            title="फिर कोशिश करें"
            onPress={uploads.tryAgain}
            style={{ alignSelf: 'flex-start' }}
          />
        </View>
      ) : null}
      <PhotoGrid
        photos={photos.map(({ url, state }) => ({
          url,
          uploading: state === 'uploading',
          waiting: state === 'waiting',
        }))}
        onRemove={(index) => form.change(({ photos }) => ({ photos: photos.toSpliced(index, 1) }))}
        onCover={(index) =>
          form.change(({ photos }) => ({ photos: [photos[index]!, ...photos.toSpliced(index, 1)] }))
        }
      />
      <Fields>
        <FormInput form={form} name="title" label="Title (optional — खाली छोड़ें तो अपने-आप बनेगा)" />
        <FormInput form={form} name="description" label="Description" multiline />
        <Fields pair>
          <FormInput form={form} name="contactName" label="Contact name" />
          <FormInput form={form} name="contactPhone" label="Contact phone" keyboardType="phone-pad" />
        </Fields>
      </Fields>
    </>
  )
}
