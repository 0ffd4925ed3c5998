/** There is no microphone: nobody is allowed to use it. */
export const useVoiceRecorder = () => ({
  start: async () => false,
  stop: async (): Promise<string | null> => null,
})
