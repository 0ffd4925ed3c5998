import type { FaceCaptureModule } from './faceCapture'

export type { FaceCaptureResult } from './faceCapture'

export const faceCapture: FaceCaptureModule | null = null
