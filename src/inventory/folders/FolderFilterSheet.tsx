import { useState } from 'react'
import { Button, Fields, Input, Sheet, toast } from '@/ui'
import { DayInputs } from '../DayInputs'
import { instantsOf } from '../dayRange'
import { NO_FILTERS, type SheetFilters } from './folderRules'

type FolderFilterSheetProps = {
  applied: SheetFilters
  onApply: (filters: SheetFilters) => void
  /** Goes on in the ledger with what is typed here. */
  onAdvanced: (filters: SheetFilters) => void
  onClose: () => void
}

export function FolderFilterSheet({ applied, onApply, onAdvanced, onClose }: FolderFilterSheetProps) {
  const [typed, setTyped] = useState(applied)
  const set = (key: keyof SheetFilters) => (text: string) => setTyped({ ...typed, [key]: text })
  const leave = (go: (filters: SheetFilters) => void, filters = typed) => {
    if (!instantsOf(filters)) return toast.error('Use a valid date in YYYY-MM-DD format')
    onClose()
    go(filters)
  }
  return (
    <Sheet
      open
      onClose={onClose}
      title="Inventory filters"
      footer={
        <Fields>
          <Button full title="Apply filters" onPress={() => leave(onApply)} />
          <Fields pair>
            <Button
              size="sm"
              variant="secondary"
              title="Advanced filters"
              onPress={() => leave(onAdvanced)}
            />
            <Button
              size="sm"
              variant="secondary"
              title="Reset filters"
              onPress={() => leave(onApply, NO_FILTERS)}
            />
          </Fields>
        </Fields>
      }
    >
      <Input label="Sector / locality" value={typed.sector} onChangeText={set('sector')} />
      <Fields pair>
        <Input
          label="Minimum price ₹"
          keyboardType="number-pad"
          value={typed.minBudget}
          onChangeText={set('minBudget')}
        />
        <Input
          label="Maximum price ₹"
          keyboardType="number-pad"
          value={typed.maxBudget}
          onChangeText={set('maxBudget')}
        />
      </Fields>
      <DayInputs days={typed} onChange={(days) => setTyped({ ...typed, ...days })} />
    </Sheet>
  )
}
