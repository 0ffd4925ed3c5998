import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { Chip, Row } from '@/ui'
import { timePresets } from './timePresets'

type TimePresetsProps = { value: Date | null; onChange: (instant: Date) => void }

/** Quick choices of a time, counted from when they came into sight. */
export function TimePresets({ value, onChange }: TimePresetsProps) {
  const [presets] = useState(() => timePresets())
  return (
    <Row wrap>
      {presets.map(({ label, date }) => (
        <Chip
          key={label}
          label={label}
          active={date.getTime() === value?.getTime()}
          onPress={() => onChange(date)}
          style={styles.preset}
        />
      ))}
    </Row>
  )
}

const styles = StyleSheet.create({ preset: { minHeight: 40 } })
