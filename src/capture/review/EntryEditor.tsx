import { StyleSheet, View } from 'react-native'
import { EntrySource } from './EntrySource'
import { FoundRecords } from './FoundRecords'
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
  onClose: () => void
}

/** The source of an entry, and what was found in it to correct and to approve. */
export function EntryEditor(props: EntryProps) {
  const { batchId, entry, image } = props
  return (
    <View style={styles.editor}>
      <EntrySource batchId={batchId} entry={entry} image={image} />
      {entry.reviewState === 'PREVIEW' ? <FoundRecords entry={entry} /> : <ReviewForm {...props} />}
    </View>
  )
}

const styles = StyleSheet.create({
  editor: { gap: 14, paddingBottom: 18 },
})
