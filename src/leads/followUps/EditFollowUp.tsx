import { useState } from 'react'
import { Button, DateTimeField, Input } from '@/ui'
import type { FollowUp } from '../records'
import { useChangeFollowUp } from './queries'

/** Another time or note; a follow-up that somebody else changed meanwhile is refused. */
export function EditFollowUp({ followUp, onDone }: { followUp: FollowUp; onDone: () => void }) {
  const [at, setAt] = useState(() => new Date(followUp.dueAt))
  const [note, setNote] = useState(followUp.note ?? '')
  const { mutate, isPending } = useChangeFollowUp()
  const save = () =>
    mutate(
      {
        id: followUp.id,
        dueAt: at.toISOString(),
        note: note || null,
        expectedUpdatedAt: followUp.updatedAt,
      },
      { onSuccess: onDone },
    )
  return (
    <>
      <DateTimeField value={at} onChange={setAt} disabled={isPending} />
      <Input label="Note" multiline maxLength={1000} value={note} onChangeText={setNote} />
      <Button full title="Save" loading={isPending} onPress={save} />
    </>
  )
}
