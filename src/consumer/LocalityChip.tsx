import { Chip } from '@/ui'

type PlaceChipProps = { name: string; onClear: () => void }

/** The chosen locality; a press removes it. */
export const PlaceChip = ({ name, onClear }: PlaceChipProps) => (
  <Chip
    active
    label={`📍 ${name}`}
    icon="x"
    onPress={onClear}
    style={{ alignSelf: 'flex-start', flexDirection: 'row-reverse' }}
  />
)
