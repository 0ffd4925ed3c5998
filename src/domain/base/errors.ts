import { enumOf } from './enumOf'

/** Why a request of the REST API failed. */
export const ErrorCode = enumOf(
  'VALIDATION_FAILED',
  'UNAUTHORIZED',
  'FORBIDDEN',
  'NOT_FOUND',
  'CONFLICT',
  'SESSION_LIMIT_REACHED',
  'LOGIN_OTP_REQUIRED',
  'RATE_LIMITED',
  'INTEGRATION_NOT_CONFIGURED',
  'INTEGRATION_FAILED',
  'MESSAGING_FREE_ONLY',
  'WHATSAPP_WINDOW_CLOSED',
  'FEATURE_DISABLED',
  'MAINTENANCE',
  'INTERNAL',
)
export type ErrorCode = keyof typeof ErrorCode

export interface ApiErrorBody {
  /** The HTTP status; 0 when no answer came at all. */
  statusCode: number
  code: ErrorCode
  /** Shown to the user unchanged. */
  message: string
  /** Its shape depends on the code. */
  details?: Record<string, unknown>
}

export const isApiErrorBody = (value: unknown): value is ApiErrorBody =>
  typeof value === 'object' && value !== null && 'code' in value && 'message' in value
