import { Input } from '@/ui'
import type { DayRange } from './dayRange'

type DayInputsProps = { days: DayRange; onChange: (days: DayRange) => void }

export const DayInputs = ({ days, onChange }: DayInputsProps) => (
  <>
    <Input
      label="Record date from (YYYY-MM-DD)"
      keyboardType="numeric"
      value={days.dateFrom}
      onChangeText={(dateFrom) => onChange({ ...days, dateFrom })}
    />
    <Input
      label="Record date through (YYYY-MM-DD)"
      keyboardType="numeric"
      value={days.dateTo}
      onChangeText={(dateTo) => onChange({ ...days, dateTo })}
    />
  </>
)
