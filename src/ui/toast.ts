import { create } from '@/session/create'

export type ToastAction = { label: string; onPress: () => void }

export type ToastItem = {
  id: number
  type: 'success' | 'error' | 'info'
  text: string
  action?: ToastAction
}

const SHOWN_FOR = { success: 3000, info: 3000, error: 5000 }
const MOST_AT_ONCE = 3

export const useToasts = create<{ items: ToastItem[] }>(() => ({ items: [] }))

let lastId = 0

function show(type: ToastItem['type'], text: string, action?: ToastAction) {
  lastId += 1
  const item: ToastItem = { id: lastId, type, text, action }
  useToasts.setState(({ items }) => ({ items: [...items.slice(1 - MOST_AT_ONCE), item] }))
  setTimeout(
    () => useToasts.setState(({ items }) => ({ items: items.filter(({ id }) => id !== item.id) })),
    SHOWN_FOR[type],
  )
}

/** Short messages above every screen, callable from anywhere; the newest three are kept. */
export const toast = {
  success: (text: string) => show('success', text),
  info: (text: string) => show('info', text),
  error: (text: string, action?: ToastAction) => show('error', text, action),
}
