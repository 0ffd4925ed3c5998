/** One line of a bench's report; with a limit, the bench fails above it. */
export type Measurement = { name: string; ratio: number; limit?: number; unit?: string }

export const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1]!
