import { DateTimePickerAndroid } from '@react-native-community/datetimepicker'

export type DateTimePickOptions = { minimumDate?: Date; maximumDate?: Date }

/** Opens the phone's date or time picker at `value`; null when the person cancels. */
function pick(mode: 'date' | 'time', value: Date, options: DateTimePickOptions) {
  return new Promise<Date | null>((resolve, reject) => {
    DateTimePickerAndroid.open({
      ...options,
      mode,
      value,
      onError: reject,
      onValueChange: (_event, picked) => resolve(picked),
      onDismiss: () => resolve(null),
    })
  })
}

export const pickDate = (value = new Date(), options: DateTimePickOptions = {}) =>
  pick('date', value, options)
export const pickTime = (value = new Date(), options: DateTimePickOptions = {}) =>
  pick('time', value, options)
