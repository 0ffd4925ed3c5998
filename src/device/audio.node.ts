/** For tests: the sounds played, newest last; null stands for a pause. */
export const played: ({ uri: string; headers: Record<string, string> } | null)[] = []

const player = {
  play(uri: string, headers: Record<string, string>) {
    played.push({ uri, headers })
  },
  pause() {
    played.push(null)
  },
}

export const useSoundPlayer = () => player
