import { requireNativeModule } from 'expo'
import * as Location from 'expo-location'
import type { DeviceLocation } from '@/domain'

/** Asks where it was not allowed before. */
export async function mayLocate(): Promise<boolean> {
  const { granted } = await Location.getForegroundPermissionsAsync()
  return granted || mayLocateExactly()
}

/** Where only an approximate position was allowed, the phone offers to change that. Whoever keeps to it may go on. */
export async function mayLocateExactly(): Promise<boolean> {
  const { android } = await Location.getForegroundPermissionsAsync()
  return android?.accuracy === 'fine' || (await Location.requestForegroundPermissionsAsync()).granted
}

/** Whether there is a position to be had now, without asking for anything. */
export async function canLocate(): Promise<boolean> {
  const { granted } = await Location.getForegroundPermissionsAsync()
  return granted && (await isLocationOn())
}

/** The phone's own switch for all apps. */
export const isLocationOn = (): Promise<boolean> => Location.hasServicesEnabledAsync()

const find = async (accuracy: Location.Accuracy): Promise<DeviceLocation> => {
  // The phone would say so in English only.
  if (!(await isLocationOn())) throw new Error('GPS Disabled')
  const options = { accuracy, mayShowUserSettingsDialog: false, timeInterval: 0 }
  const { coords } = await Location.getCurrentPositionAsync(options)
  return coords
}

/** Where the phone is now, as exactly as it can tell; never interrupts with the system's own dialog. */
export const locate = () => find(Location.Accuracy.High)

/** The same to a street's length, which is quicker and spares the battery. */
export const locateRoughly = () => find(Location.Accuracy.Balanced)

export type PlaceName = Partial<
  Record<'name' | 'street' | 'city' | 'subregion' | 'region', string | null | undefined>
>

type PlaceNames = { find(latitude: number, longitude: number): Promise<PlaceName | null> }

/** What the phone calls a place, by our own module in modules/phone; a browser knows no names. */
export const nameOf = async ({ latitude, longitude }: DeviceLocation): Promise<PlaceName | null> =>
  requireNativeModule<PlaceNames>('QuorvanePlaceNames').find(latitude, longitude)
