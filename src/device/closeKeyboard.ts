import { Keyboard } from 'react-native'

export const closeKeyboard = () => Keyboard.dismiss()
