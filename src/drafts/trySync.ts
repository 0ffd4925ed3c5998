import { syncDrafts } from './sync'

const PATIENCE_MS = 15_000

/** Sends what is queued, but keeps nobody waiting for a large upload or a dead connection: the run goes on by itself. */
export async function trySync(): Promise<void> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const patience = new Promise<void>((resolve) => {
    timer = setTimeout(resolve, PATIENCE_MS)
  })
  try {
    await Promise.race([syncDrafts(), patience])
  } finally {
    clearTimeout(timer)
  }
}
