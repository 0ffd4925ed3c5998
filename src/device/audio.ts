import { useAudioPlayer } from 'expo-audio'

/** Plays sound from an address that may need headers; silent when it cannot. It ends with the component. */
export function useSoundPlayer() {
  const player = useAudioPlayer(null)
  return {
    play(uri: string, headers: Record<string, string>) {
      player.replace({ uri, headers })
      player.play()
    },
    pause: () => player.pause(),
  }
}
