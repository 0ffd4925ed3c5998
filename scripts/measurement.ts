/** One line of a benchmark's report, by default a ratio ("×"). Above the limit, the benchmark fails. */
export type Measurement = { name: string; value: number; limit?: number; unit?: string }

export const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1]!
