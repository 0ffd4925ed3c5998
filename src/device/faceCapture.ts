import { requireOptionalNativeModule } from 'expo'

/** What the guided camera flow leaves behind. */
export interface FaceCaptureResult {
  canceled?: boolean
  error?: string
  /** The hash that was handed in. */
  owner?: string
  /** One JPEG a pose. */
  paths?: string[]
}

export interface FaceCaptureModule {
  /** A capture that was finished earlier for this owner and never handed over. */
  pending(owner: string): Promise<FaceCaptureResult | null | undefined>
  capture(owner: string, labels: Record<string, string>, isDark: boolean): Promise<FaceCaptureResult>
  discard(paths: string[]): Promise<void>
  /** Ends a running capture. */
  cancel(): Promise<void>
}

/** A native module of its own; installs without it can't capture faces. */
export const faceCapture = requireOptionalNativeModule<FaceCaptureModule>('QuorvaneFaceCapture')
