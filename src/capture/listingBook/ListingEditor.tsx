import { useState } from 'react'
import {
  BROKERAGE_LABELS,
  BROKERAGE_TYPES,
  formatPriceShort,
  PROPERTY_TYPE_LABELS,
  type PropertyType,
  RENTABLE_TYPES,
} from '@/domain'
import { Button, ChipField, Fields, Input, type InputProps, Sheet } from '@/ui'
import { type BookRow, digitsOf, measureOf, type ScannedListingRow } from './book'

const OFFERED: readonly PropertyType[] = [
  'APARTMENT',
  'BUILDER_FLOOR',
  'INDEPENDENT_HOUSE',
  'VILLA',
  'STUDIO',
  'PG',
  'OFFICE',
  'SHOP',
]
const TYPES = RENTABLE_TYPES.filter((type) => OFFERED.includes(type)).map((value) => ({
  value,
  label: PROPERTY_TYPE_LABELS[value],
}))
const BROKERAGE = BROKERAGE_TYPES.map((value) => ({ value, label: BROKERAGE_LABELS[value] }))
const FURNISHING = [
  { value: 'UNFURNISHED', label: 'Unfurnished' },
  { value: 'SEMI_FURNISHED', label: 'Semi' },
  { value: 'FULLY_FURNISHED', label: 'Fully furnished' },
] as const
const MOST_PLACES = 12

type ListingEditorProps = {
  row: BookRow
  localities: readonly { id: string; name: string }[]
  onChange: (changes: Partial<ScannedListingRow>) => void
  onClose: () => void
}

/** Every change goes into the row at once. */
export function ListingEditor({ row: { listing }, localities, onChange, onClose }: ListingEditorProps) {
  const [search, setSearch] = useState('')
  const words = search.toLowerCase()
  const places = localities
    .filter(({ id, name }) => id === listing.localityId || (words && name.toLowerCase().includes(words)))
    .slice(0, MOST_PLACES)
    .map(({ id, name }) => ({ value: id, label: name }))
  const text = (key: 'societyName' | 'unit' | 'contactName' | 'contactPhone' | 'notes') => ({
    value: listing[key] ?? '',
    onChangeText: (value: string) => onChange({ [key]: value || null }),
  })
  const amount = (key: 'price' | 'securityDeposit' | 'brokerageAmount') => ({
    value: listing[key],
    read: digitsOf,
    onRead: (value: number | null) => onChange({ [key]: value }),
  })
  const measure = (key: 'bedrooms' | 'area') => ({
    value: listing[key],
    read: measureOf,
    onRead: (value: number | null) => onChange({ [key]: value }),
  })
  return (
    <Sheet open title="Row edit करें" onClose={onClose} footer={<Button full title="Done" onPress={onClose} />}>
      <ChipField
        options={TYPES}
        chosen={listing.propertyType}
        onPress={(propertyType) => onChange({ propertyType })}
      />
      <Input label="Locality खोजें" icon="search" value={search} onChangeText={setSearch} />
      {places.length ? (
        <ChipField
          options={places}
          chosen={listing.localityId}
          onPress={(localityId) => onChange({ localityId })}
        />
      ) : null}
      <Fields pair>
        <Input label="Society" {...text('societyName')} />
        <Input label="Unit" {...text('unit')} />
      </Fields>
      <Fields pair>
        <NumberInput label="BHK" {...measure('bedrooms')} />
        <NumberInput label="Area sqft" {...measure('area')} />
      </Fields>
      <Fields pair>
        <NumberInput
          label="Rent ₹/month"
          hint={listing.price ? formatPriceShort(listing.price) : undefined}
          {...amount('price')}
        />
        <NumberInput label="Deposit ₹" {...amount('securityDeposit')} />
      </Fields>
      <ChipField
        label="Brokerage"
        options={BROKERAGE}
        chosen={listing.brokerageType}
        onPress={(type) => onChange({ brokerageType: type === listing.brokerageType ? null : type })}
      />
      {listing.brokerageType === 'FIXED' ? (
        <NumberInput label="Brokerage ₹" {...amount('brokerageAmount')} />
      ) : null}
      <ChipField
        options={FURNISHING}
        chosen={listing.furnishing}
        onPress={(furnishing) =>
          onChange({ furnishing: furnishing === listing.furnishing ? null : furnishing })
        }
      />
      <Fields pair>
        <Input label="Owner" {...text('contactName')} />
        <Input label="Phone" keyboardType="phone-pad" {...text('contactPhone')} />
      </Fields>
      <Input label="Notes" multiline {...text('notes')} />
    </Sheet>
  )
}

type NumberInputProps = Pick<InputProps, 'label' | 'hint'> & {
  value: number | null | undefined
  read: (text: string) => number | null
  onRead: (value: number | null) => void
}

/** Keeps the text as it is typed: "2." is on its way to 2.5. */
function NumberInput({ value = null, read, onRead, ...input }: NumberInputProps) {
  const [typed, setTyped] = useState('')
  return (
    <Input
      {...input}
      keyboardType="numeric"
      value={read(typed) === value ? typed : String(value ?? '')}
      onChangeText={(text) => {
        setTyped(text)
        onRead(read(text))
      }}
    />
  )
}
