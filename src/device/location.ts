import * as Location from 'expo-location'
import type { DeviceLocation } from '@/domain'

/** Asks where it was not asked before. */
export async function mayLocate(): Promise<boolean> {
  const { granted } = await Location.requestForegroundPermissionsAsync()
  return granted
}

/** Where the phone is now, as exactly as it can tell; never interrupts with the system's own dialog. */
export async function locate(): Promise<DeviceLocation> {
  const { coords } = await Location.getCurrentPositionAsync({
    accuracy: Location.Accuracy.High,
    mayShowUserSettingsDialog: false,
    timeInterval: 0,
  })
  return coords
}
