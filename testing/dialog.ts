import { answerDialog, useDialogs } from '@/device/dialog'

export const shownDialog = () => useDialogs.getState().open[0]

export function pressDialogButton(text: string) {
  const dialog = shownDialog()
  const button = dialog?.buttons.find((each) => each.text === text)
  if (!dialog || !button) throw new Error(`No dialog with a button "${text}" is open`)
  answerDialog(dialog, button)
}
