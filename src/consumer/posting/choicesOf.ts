/** The entries of a table of names, as chips take them. */
export const choicesOf = <T extends string>(labels: Partial<Record<T, string>>) =>
  (Object.entries(labels) as [T, string][]).map(([value, label]) => ({ value, label }))
