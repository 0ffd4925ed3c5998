/** Makes a function that runs its steps one after another; one that fails does not stop those after it. */
export function stepsInOrder() {
  let last: Promise<unknown> = Promise.resolve()
  return <T>(step: () => Promise<T>): Promise<T> => {
    const next = last.then(step, step)
    last = next
    return next
  }
}
