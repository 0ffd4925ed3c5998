import { StyleSheet, View } from 'react-native'
import { written } from '@/domain'
import { Txt } from '@/ui'
import { capturePreviewFacts } from '../capturedText'
import { EntrySource } from './EntrySource'
import { RecordHead } from './RecordHead'
import { ReviewForm } from './ReviewForm'
import type { ImportEntry } from './records'

export type EntryProps = {
  batchId: string
  entry: ImportEntry
  /** The source is a photo. */
  image: boolean
  /** YYYY-MM: the properties go into the stock, under this month. */
  folderMonth?: string
  /** They were seen on the street, and go into the survey. */
  survey: boolean
}

/** The source of an entry, and what was found in it to correct and to approve. */
export function EntryEditor(props: EntryProps) {
  const { batchId, entry, image } = props
  return (
    <View style={styles.editor}>
      <EntrySource batchId={batchId} entry={entry} image={image} />
      {entry.reviewState === 'NEEDS_REVIEW' ? <ReviewForm {...props} /> : <FoundRecords entry={entry} />}
    </View>
  )
}

/** For looking only: a second reading, or what was reviewed already. */
const FoundRecords = ({ entry }: Pick<EntryProps, 'entry'>) =>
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
  editor: { gap: 14, paddingBottom: 18 },
  record: { gap: 6 },
})
