import { FURNISHING_LABELS, type Furnishing, POSSESSION_LABELS, type PossessionStatus } from '@/domain'
import { useField } from '@/drafts/fields'
import { FormInput } from '@/drafts/formParts'
import { useAuth } from '@/session/auth'
import { ChipField, Fields, toggled } from '@/ui'
import { useTaxonomies } from '../taxonomies'
import { choicesOf } from './choicesOf'
import { PostNumber } from './PostNumber'
import { amenitiesFor, type PostForm } from './postForm'

const ROOMS = [1, 2, 3, 4, 5, 6].map((value) => ({ value, label: value < 6 ? `${value} BHK` : '6+ BHK' }))

const FURNISHINGS = choicesOf<Furnishing>(FURNISHING_LABELS)
const POSSESSIONS = choicesOf<PossessionStatus>(POSSESSION_LABELS)

/**
 * The third step of the posting form: rooms, areas and amenities. New listings are always for rent; plots and sales only
 * occur when an existing listing is edited.
 */
export function DetailsStep({ form }: { form: PostForm }) {
  const { isBroker } = useAuth()
  const { data: taxonomies } = useTaxonomies()
  const category = useField(form, 'category')
  const purpose = useField(form, 'purpose')
  const bedrooms = useField(form, 'bedrooms')
  const furnishing = useField(form, 'furnishing')
  const possession = useField(form, 'possession')
  const amenities = useField(form, 'amenities')
  const isPlot = category === 'PLOT'
  return (
    <>
      {category === 'RESIDENTIAL' ? (
        <>
          <ChipField
            label="BHK"
            options={ROOMS}
            chosen={bedrooms}
            onPress={(count) => form.change({ bedrooms: count })}
          />
          <Fields sideBySide>
            <PostNumber form={form} name="bathrooms" />
            <PostNumber form={form} name="balconies" />
            <PostNumber form={form} name="parking" />
          </Fields>
        </>
      ) : null}
      {isPlot ? (
        <PostNumber form={form} name="plotArea" />
      ) : (
        <>
          <Fields sideBySide>
            <PostNumber form={form} name="superArea" />
            <PostNumber form={form} name="carpetArea" />
          </Fields>
          <Fields sideBySide>
            <PostNumber form={form} name="floor" />
            <PostNumber form={form} name="totalFloors" />
          </Fields>
          <ChipField
            label="Furnishing"
            options={FURNISHINGS}
            chosen={furnishing}
            onPress={(chosen) => form.change({ furnishing: chosen })}
          />
        </>
      )}
      {purpose === 'SALE' ? (
        <ChipField
          label="Possession"
          options={POSSESSIONS}
          chosen={possession}
          onPress={(chosen) => form.change({ possession: chosen })}
        />
      ) : null}
      <ChipField
        label="Amenities"
        options={amenitiesFor(taxonomies, category).map(({ key, label }) => ({ value: key, label }))}
        chosen={amenities}
        onPress={(key) => form.change({ amenities: toggled(amenities, key) })}
      />
      {isBroker ? <FormInput form={form} name="reraNumber" label="RERA number (project)" /> : null}
    </>
  )
}
