import { answerDialog, type DialogButton, type DialogOptions, openDialog, useDialogs } from './dialogQueue'

export type { DialogButton, DialogOptions }
export { openDialog as showDialog }

/** The dialog a person would see now. */
export const shownDialog = () => useDialogs.getState().open.at(-1)

/** Presses a button of the shown dialog by its text. */
export function pressDialogButton(text: string) {
  const dialog = shownDialog()
  const button = dialog?.buttons.find((each) => each.text === text)
  if (!dialog || !button) throw new Error(`No dialog with a button "${text}" is open`)
  answerDialog(dialog, button)
}
