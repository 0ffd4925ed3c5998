import type { DeviceLocation } from '@/domain'

/** What the phone answers; without a place it never finds one. */
export const phone: { allows: boolean; place?: DeviceLocation } = { allows: true }

export const mayLocate = async () => phone.allows
export const locate = () =>
  phone.place ? Promise.resolve(phone.place) : new Promise<DeviceLocation>(() => {})
