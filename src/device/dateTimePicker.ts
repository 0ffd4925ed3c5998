import { DateTimePickerAndroid } from '@react-native-community/datetimepicker'
import { TAPPED_TWICE } from './dialog'

export type DateTimePickOptions = { minimumDate?: Date; maximumDate?: Date }

/** Opens the phone's date or time picker at `value`; null when the person cancels. */
function pick(mode: 'date' | 'time', value: Date, options: DateTimePickOptions) {
  const since = Date.now()
  return new Promise<Date | null>((resolve, reject) => {
    // The second of two quick taps is no answer: it only lands on the picker, or beside it.
    const settle = (picked: Date | null) => (Date.now() - since < TAPPED_TWICE ? open() : resolve(picked))
    const open = (): void =>
      DateTimePickerAndroid.open({
        ...options,
        mode,
        value,
        onError: reject,
        onValueChange: (_event, picked) => settle(picked),
        onDismiss: () => settle(null),
      })
    open()
  })
}

export const pickDate = (value = new Date(), options: DateTimePickOptions = {}) =>
  pick('date', value, options)
export const pickTime = (value = new Date(), options: DateTimePickOptions = {}) =>
  pick('time', value, options)
