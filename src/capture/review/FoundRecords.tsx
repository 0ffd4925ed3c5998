import { StyleSheet, View } from 'react-native'
import { written } from '@/domain'
import { Txt } from '@/ui'
import { capturePreviewFacts } from '../capturedText'
import { RecordHead } from './RecordHead'
import type { ImportEntry } from './records'

/** For looking only: a second reading, or what was reviewed already. */
export const FoundRecords = ({ entry }: { entry: ImportEntry }) =>
  entry.extracted?.map((record, index) => (
    <View key={index} style={styles.record}>
      <RecordHead kind={record.kind} warnings={record.warnings} number={index + 1} />
      {capturePreviewFacts(record).map(({ label, value }) => (
        <Txt key={label} v="small" selectable>
          {`${label} · ${inWords(value)}`}
        </Txt>
      ))}
    </View>
  ))

/** Codes have their translation, what people wrote stays. */
const inWords = (value: string) => (/^[A-Z]+(_[A-Z]+)*$/.test(value) ? value : written(value))

const styles = StyleSheet.create({
  record: { gap: 6 },
})
