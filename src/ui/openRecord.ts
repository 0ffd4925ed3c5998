import { useState } from 'react'
import { create } from '@/device/create'
import { ApiError } from '@/session/client'
import { queryClient } from '@/session/queryClient'
import { useOutcomes } from './StillView'

const OVERTAKEN = [403, 404, 409]

/** The record is no longer what the page showed: closed to this person, gone, or changed by somebody else. */
export const isOvertaken = (error: unknown): boolean =>
  error instanceof ApiError && OVERTAKEN.includes(error.status)

const useReloads = create(() => ({ count: 0 }))

/** After such a refusal: all that is on the screen, whatever the write knows of it, and then what sheets stand open for. */
export async function reloadPage(): Promise<void> {
  await queryClient.refetchQueries({ type: 'active' }, { cancelRefetch: false })
  useReloads.setState(({ count }) => ({ count: count + 1 }))
}

/**
 * The record of a list that a sheet stands open for, in place of a copy in `useState`. It stays as the person saw it,
 * so that the server can refuse what rests on an old one; after a refusal it is the list's newest, and the next press
 * works. So it is while the list shows what the person has just done on its row: that is nobody else's change. After a
 * lost answer it stays, as the next press has to send the same.
 */
export function useOfList<Item extends { id: string }>(items: readonly Item[] | undefined) {
  const count = useReloads((reloads) => reloads.count)
  const [open, setOpen] = useState<{ item: Item; count: number } | null>(null)
  const isOwn = useOutcomes(({ unseen }) => unseen.some(({ record }) => record === open?.item.id))
  const choose = (item: Item | null) => setOpen(item && { item, count })
  const newest = items?.find(({ id }) => id === open?.item.id) ?? open?.item
  if (open && newest && (open.count !== count || (isOwn && open.item !== newest))) choose(newest)
  return [open?.item ?? null, choose] as const
}

/**
 * The fields of a short form about a record: what was typed lies over the record as it is now, whoever changes it,
 * until the record has it too. Third: only what was typed. Fourth: that was saved, and the record says the rest.
 */
export function useTyped<Fields extends object>(fields: Fields) {
  const [typed, setTyped] = useState<Partial<Fields>>({})
  const without = (known: Partial<Fields>, all = typed) => {
    const open = Object.entries(all).filter(([name, value]) => value !== known[name as keyof Fields])
    return Object.fromEntries(open) as Partial<Fields>
  }
  const open = without(fields)
  if (Object.keys(open).length < Object.keys(typed).length) setTyped(open)
  const change = (changes: Partial<Fields>) => setTyped((now) => ({ ...now, ...changes }))
  const settle = (saved: Partial<Fields>) => setTyped((now) => without(saved, now))
  return [{ ...fields, ...typed }, change, typed, settle] as const
}
