import { StyleSheet } from 'react-native'
import { LEAD_STAGES, type LeadSource, LeadTemperature } from '@/domain'
import { Button, ChoiceField, Fields, PropertyDateField, Row, Sheet, Txt, useNow } from '@/ui'
import { datePresets, type LeadFilters, resetFilters, withoutDate } from './leadFilters'

const SOURCES: LeadSource[] = [
  'HOUSING',
  'ACRES99',
  'MAGICBRICKS',
  'NOBROKER',
  'WHATSAPP',
  'WALK_IN',
  'REFERRAL',
  'FACEBOOK',
  'INSTAGRAM',
]

type Choice = {
  key: 'view' | 'stage' | 'source' | 'temperature'
  label: string
  choices: readonly string[]
  emptyLabel: string
}

/** Each row has two fields side by side. */
const CHOICE_ROWS: Choice[][] = [
  [
    { key: 'view', label: 'View', choices: ['new', 'due', 'mine', 'stale'], emptyLabel: 'All views' },
    { key: 'stage', label: 'Stage', choices: LEAD_STAGES, emptyLabel: 'All stages' },
  ],
  [
    { key: 'source', label: 'Source', choices: SOURCES, emptyLabel: 'All sources' },
    {
      key: 'temperature',
      label: 'Temperature',
      choices: Object.values(LeadTemperature),
      emptyLabel: 'All temperatures',
    },
  ],
]

type FilterSheetProps = {
  open: boolean
  onClose: () => void
  filters: LeadFilters
  onChange: (filters: LeadFilters) => void
}

/** The filters of the list of leads. Every choice applies at once; the main button only closes the sheet. */
export function FilterSheet({ open, onClose, filters, onChange }: FilterSheetProps) {
  const now = useNow()
  return (
    <Sheet
      open={open}
      onClose={onClose}
      title="Lead filters"
      footer={
        <Row wrap>
          <Button variant="secondary" title="Reset all" onPress={() => onChange(resetFilters(filters))} />
          <Button title="Apply filters" onPress={onClose} style={styles.apply} />
        </Row>
      }
    >
      {CHOICE_ROWS.map((row) => (
        <Fields sideBySide key={row[0]!.key}>
          {row.map(({ key, label, choices, emptyLabel }) => (
            <ChoiceField
              key={key}
              label={label}
              emptyLabel={emptyLabel}
              value={filters[key]}
              choices={choices}
              onChange={(choice) => onChange({ ...filters, [key]: choice ?? '' })}
            />
          ))}
        </Fields>
      ))}
      <Txt v="caption" color="muted">
        Custom Date (अपने हिसाब से Date चुनें)
      </Txt>
      <Row wrap>
        {datePresets(now, filters).map(({ label, days, chosen }) => (
          <Button
            key={label}
            size="sm"
            variant={chosen ? 'primary' : 'secondary'}
            title={label}
            onPress={() => onChange({ ...filters, ...days })}
          />
        ))}
        {filters.from || filters.to ? (
          <Button
            size="sm"
            variant="ghost"
            title="Clear date"
            onPress={() => onChange(withoutDate(filters))}
          />
        ) : null}
      </Row>
      <Fields sideBySide>
        <PropertyDateField
          label="From Date"
          value={filters.from}
          onChange={(day) => onChange({ ...filters, from: day ?? '' })}
        />
        <PropertyDateField
          label="To Date"
          value={filters.to}
          onChange={(day) => onChange({ ...filters, to: day ?? '' })}
        />
      </Fields>
    </Sheet>
  )
}

const styles = StyleSheet.create({ apply: { flex: 1 } })
