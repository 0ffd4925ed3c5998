import { StyleSheet } from 'react-native'
import { useStore } from 'zustand'
import { alert } from '@/i18n/runtime'
import { Button, Card, Txt } from '@/ui'
import type { InspectionForm } from './inspectionForm'

/** Tells that the checklist is not the saved one, before "Save" replaces that. */
export function RestoredDraft({ form: { kept } }: { form: InspectionForm }) {
  const isRestored = useStore(kept.store, (state) => state.isRestored)
  const isCurrent = useStore(kept.store, ({ start, values }) => values.base === start.base)
  if (!isRestored) return null
  const ask = () =>
    alert('Discard this draft?', 'The checklist is shown as it was saved.', [
      { text: 'Cancel', style: 'cancel' },
      { text: 'Discard', style: 'destructive', onPress: () => kept.forget() },
    ])
  return (
    <Card style={styles.card}>
      <Txt>
        {isCurrent
          ? 'Draft restored. It is not saved yet.'
          : 'Draft restored. The checklist was saved anew since you began it; saving this draft replaces it.'}
      </Txt>
      <Button size="sm" variant="secondary" title="Discard draft" onPress={ask} />
    </Card>
  )
}

const styles = StyleSheet.create({ card: { gap: 10 } })
