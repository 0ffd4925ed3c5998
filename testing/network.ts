/** What the network lives by stays real; the clock and the timers that repeat belong to the tests. */
export const NETWORK: FakeableAPI[] = [
  'setTimeout',
  'clearTimeout',
  'setImmediate',
  'clearImmediate',
  'nextTick',
  'queueMicrotask',
  'performance',
  'hrtime',
]
