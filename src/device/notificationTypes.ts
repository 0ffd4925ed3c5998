/** A notification as the app reads it back from the system. */
export interface DeviceNotification {
  identifier: string
  data: Record<string, unknown>
  /** When it was shown, in milliseconds; 0 while it is only scheduled. */
  date: number
}

export interface NotificationTap {
  notification: DeviceNotification
  actionIdentifier: string
}

export interface NotificationRequest {
  identifier: string
  title: string
  body: string
  data: Record<string, unknown>
  at: number
}

export interface NotificationPermission {
  granted: boolean
  canAskAgain: boolean
}

export interface NotificationChannel {
  id: string
  name: string
  lightColor: string
  vibrationPattern: number[]
}
