import { answerDialog, openDialog, shownDialog } from './dialogQueue'

export { openDialog as showDialog, shownDialog }

/** Presses a button of the shown dialog by its text. */
export function pressDialogButton(text: string) {
  const dialog = shownDialog()
  const button = dialog?.buttons.find((each) => each.text === text)
  if (!dialog || !button) throw new Error(`No dialog with a button "${text}" is open`)
  answerDialog(dialog, button)
}
