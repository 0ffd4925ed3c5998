import { Chip } from '@/ui'

type LocalityChipProps = { name: string; onClear: () => void }

/** The chosen locality in a search or form; a press removes it. */
export const LocalityChip = ({ name, onClear }: LocalityChipProps) => (
  <Chip
    active
    label={`📍 ${name}`}
    icon="x"
    onPress={onClear}
    style={{ alignSelf: 'flex-start', flexDirection: 'row-reverse' }}
  />
)
