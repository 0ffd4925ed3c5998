/** Nobody is allowed to use the microphone, unless a test says so. */
export const microphone = { isAllowed: false }

let isBegun = false

/** As on a phone, a second recording can't begin beside the first. */
export const useVoiceRecorder = () => ({
  async start() {
    if (!microphone.isAllowed) return false
    if (isBegun) throw new Error('The recorder is already prepared')
    isBegun = true
    return true
  },
  async stop(): Promise<string | null> {
    isBegun = false
    return null
  },
})
