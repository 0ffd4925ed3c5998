import { TextInput } from 'react-native'
import { KeyboardController } from 'react-native-keyboard-controller'
import { closeKeyboard } from './closeKeyboard'

export {
  KeyboardAvoidingView,
  KeyboardAwareScrollView,
  KeyboardStickyView,
} from 'react-native-keyboard-controller'

/** Puts the keyboard away; false where there is none. */
export function putKeyboardAway(): boolean {
  const isOpen = KeyboardController.isVisible() && TextInput.State.currentlyFocusedInput() !== null
  if (isOpen) closeKeyboard()
  return isOpen
}

/** Puts the cursor into the text field after this one. After the last one the keyboard goes. */
export function focusNextField() {
  const field = TextInput.State.currentlyFocusedInput()
  KeyboardController.setFocusTo('next')
  // The phone doesn't say that there is none.
  setTimeout(() => {
    if (TextInput.State.currentlyFocusedInput() === field) closeKeyboard()
  }, 250)
}
