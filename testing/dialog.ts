import { answerDialog, useDialogs } from '@/device/dialog'

/** The dialog that a person sees now. */
export const shownDialog = () => useDialogs.getState().open[0]

/** Presses one of its buttons by the text. */
export function pressDialogButton(text: string) {
  const dialog = shownDialog()
  const button = dialog?.buttons.find((each) => each.text === text)
  if (!dialog || !button) throw new Error(`No dialog with a button "${text}" is open`)
  answerDialog(dialog, button)
}
