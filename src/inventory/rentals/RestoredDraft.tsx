import { StyleSheet } from 'react-native'
import { useStore } from 'zustand'
import { alert } from '@/i18n/runtime'
import { Button, Card, Txt } from '@/ui'
import type { InspectionForm } from './inspectionForm'

type RestoredDraftProps = { form: InspectionForm; onDiscard: () => void }

/** Tells that the checklist is not the saved one, before "Save" replaces that. */
export function RestoredDraft({ form, onDiscard }: RestoredDraftProps) {
  const restored = useStore(form.store, (state) => state.restored)
  if (!restored) return null
  const discard = () => {
    form.forget()
    onDiscard()
  }
  const ask = () =>
    alert('Discard this draft?', 'The checklist is shown as it was saved.', [
      { text: 'Cancel', style: 'cancel' },
      { text: 'Discard', style: 'destructive', onPress: discard },
    ])
  return (
    <Card style={styles.card}>
      <Txt>
        {restored === 'current'
          ? 'Draft restored. It is not saved yet.'
          : 'Draft restored. The checklist was saved anew since you began it; saving this draft replaces it.'}
      </Txt>
      <Button size="sm" variant="secondary" title="Discard draft" onPress={ask} />
    </Card>
  )
}

const styles = StyleSheet.create({ card: { gap: 10 } })
