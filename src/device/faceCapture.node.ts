import type { FaceCaptureModule, FaceCaptureResult } from './faceCapture'

export type { FaceCaptureResult } from './faceCapture'

/** For tests: the results of the fake camera, and the calls that it received. */
export const camera = {
  /** An earlier capture that was never returned. */
  waiting: null as FaceCaptureResult | null,
  /** Runs in place of the camera's screen. */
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
