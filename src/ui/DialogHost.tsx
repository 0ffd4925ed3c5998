import { useEffect } from 'react'
import { Alert } from 'react-native'
import { isForeground, onAppState } from '@/device/appState'
import { answerDialog, TAPPED_TWICE, useDialogs } from '@/device/dialog'

/** Shows the open dialog as the phone's own; DialogHost.web.tsx draws it for the browser. */
export function DialogHost() {
  const dialog = useDialogs((state) => state.open[0])
  useEffect(() => {
    if (!dialog) return
    const { title, message } = dialog
    const since = Date.now()
    const buttons = dialog.buttons.map((button) => ({
      ...button,
      // The second of two quick taps is no answer.
      onPress: () => (Date.now() - since < TAPPED_TWICE ? show(true) : answerDialog(dialog, button)),
    }))
    const show = (foreground: boolean) => {
      if (foreground) Alert.alert(title, message, buttons)
    }
    show(isForeground())
    // Android drops what is to be shown while the app is away: whoever comes back is asked anew.
    return onAppState(show)
  }, [dialog])
  return null
}
