import { DayInput } from '@/ui'
import type { DayRange } from './dayRange'

type DayInputsProps = { days: DayRange; onChange: (days: DayRange) => void }

/** The first and last day of a filter by record date. */
export const DayInputs = ({ days, onChange }: DayInputsProps) => (
  <>
    <DayInput
      label="Record date from (YYYY-MM-DD)"
      value={days.dateFrom}
      onChangeText={(dateFrom) => onChange({ ...days, dateFrom })}
    />
    <DayInput
      label="Record date through (YYYY-MM-DD)"
      value={days.dateTo}
      onChangeText={(dateTo) => onChange({ ...days, dateTo })}
    />
  </>
)
