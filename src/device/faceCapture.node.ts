import type { FaceCaptureModule, FaceCaptureResult } from './faceCapture'

export type { FaceCaptureResult } from './faceCapture'

/** What the camera flow does next, and what was asked of it. */
export const camera = {
  waiting: null as FaceCaptureResult | null,
  flow: async (_owner: string): Promise<FaceCaptureResult> => ({ canceled: true }),
  captures: 0,
  discarded: [] as string[],
}

export const faceCapture: FaceCaptureModule | null = {
  pending: async () => camera.waiting,
  capture(owner) {
    camera.captures += 1
    return camera.flow(owner)
  },
  discard: async (paths) => void camera.discarded.push(...paths),
  cancel: async () => {},
}
