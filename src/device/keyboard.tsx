import { KeyboardController } from 'react-native-keyboard-controller'

export {
  KeyboardAvoidingView,
  KeyboardAwareScrollView,
  KeyboardProvider,
  KeyboardStickyView,
} from 'react-native-keyboard-controller'

/** Puts the cursor into the text field after this one. */
export const focusNextField = () => KeyboardController.setFocusTo('next')
