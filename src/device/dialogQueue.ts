import { create } from './create'

export type DialogButton = {
  text?: string
  onPress?: () => void
  style?: 'default' | 'cancel' | 'destructive'
  /** In a dialog with a field: takes what the field holds, instead of `onPress`. */
  onField?: (value: string) => void
}

/** A date ("2026-03-31") or time ("18:05") to choose. */
export type DialogField = { type: 'date' | 'time'; value: string; min?: string; max?: string }

export type DialogOptions = { cancelable?: boolean; onDismiss?: () => void }

export type Dialog = {
  id: number
  title: string
  message?: string
  buttons: DialogButton[]
  options: DialogOptions
  field?: DialogField
}

/** Where the platform has no alert dialog of its own, open dialogs wait here to be drawn, newest last. */
export const useDialogs = create<{ open: Dialog[] }>(() => ({ open: [] }))

let lastId = 0

export function openDialog(
  title: string,
  message?: string,
  buttons?: DialogButton[],
  options: DialogOptions = {},
  field?: DialogField,
) {
  lastId += 1
  // As on the phone: three buttons at most, and an "OK" when none is given.
  const shown = buttons?.length ? buttons.slice(0, 3) : [{ text: 'OK' }]
  const dialog = { id: lastId, title, message, buttons: shown, options, field }
  useDialogs.setState(({ open }) => ({ open: [...open, dialog] }))
}

const close = (id: number) =>
  useDialogs.setState(({ open }) => ({ open: open.filter((dialog) => dialog.id !== id) }))

/** Closes first, so that an answer may open the next dialog. */
export function answerDialog(dialog: Dialog, button: DialogButton) {
  if (!useDialogs.getState().open.some(({ id }) => id === dialog.id)) return
  close(dialog.id)
  button.onPress?.()
}

/** A tap beside the dialog or the back key: only dialogs marked as cancelable go away by it. */
export function dismissDialog(dialog: Dialog) {
  if (!dialog.options.cancelable) return
  close(dialog.id)
  dialog.options.onDismiss?.()
}
