/** A notification as the app reads it back from the system. */
export interface DeviceNotification {
  identifier: string
  data: Record<string, unknown>
  /** When it was shown, in milliseconds; 0 while it is only scheduled. */
  date: number
}

export interface NotificationTap {
  notification: DeviceNotification
  /** Which part was tapped: the notification itself or one of its buttons. */
  actionIdentifier: string
}

/** A notification to schedule. */
export interface NotificationRequest {
  identifier: string
  title: string
  body: string
  data: Record<string, unknown>
  /** When to show it, in milliseconds. */
  at: number
}

export interface NotificationPermission {
  granted: boolean
  /** False once the phone no longer shows its prompt. */
  canAskAgain: boolean
}

export interface NotificationChannel {
  id: string
  name: string
  lightColor: string
  vibrationPattern: number[]
}
