import { useKeptForm } from '@/drafts/useKeptForm'
import { Button, Input, Sheet } from '@/ui'
import { useAddActivity } from '../queries'

type NoteSheetProps = { open: boolean; onClose: () => void; leadId: string }

/** What a client said. A text that was not saved is still there at the next opening. */
export function NoteSheet({ open, onClose, leadId }: NoteSheetProps) {
  const form = useKeptForm(`lead-note:${leadId}`, { text: '' })
  const { text } = form.values
  const add = useAddActivity(leadId, 'Note saved', form.forget)
  const save = () => add.mutate({ type: 'NOTE', content: text }, { onSuccess: onClose })
  return (
    <Sheet
      open={open}
      onClose={onClose}
      title="Note"
      footer={<Button title="Save" disabled={!text.trim()} loading={add.isPending} onPress={save} />}
    >
      <Input
        multiline
        autoFocus
        placeholder="Client ने क्या कहा…"
        maxLength={4000}
        editable={!add.isPending}
        value={text}
        onChangeText={(typed) => form.change({ text: typed })}
      />
    </Sheet>
  )
}
