/** A random generator that makes the same choices for the same seed, so that a failed test can be repeated. */
export function seededRandom(seed: number) {
  let state = seed >>> 0
  /** The next number from 0 to 1, by the algorithm "mulberry32". */
  const next = () => {
    state = (state + 0x6d2b79f5) >>> 0
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296
  }
  return {
    /** True with this probability. */
    chance: (probability: number) => next() < probability,
    integerUpTo: (max: number) => Math.floor(next() * (max + 1)),
    oneOf: <T>(choices: readonly T[]): T => choices[Math.floor(next() * choices.length)]!,
  }
}
