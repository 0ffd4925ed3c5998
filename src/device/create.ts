import { create as createStore, type StoreApi, type UseBoundStore } from 'zustand'

type Update<T> = Partial<T> | ((state: T) => Partial<T>)

export type Store<T> = Omit<UseBoundStore<StoreApi<T>>, 'setState'> & {
  <U>(selector: (state: T) => U): U
  setState(update: Update<T>): void
}

/** A store of one record: read by subscription with a selector, or directly with `getState`. */
export function create<T extends object>(
  init: (set: (update: Update<T>) => void, get: () => T) => T,
): Store<T> {
  return createStore<T>()((publish, get, api) => {
    // Every call publishes a new record, also when the updater hands back the current one.
    const set = (update: Update<T>) =>
      publish((state) => ({ ...state, ...(typeof update === 'function' ? update(state) : update) }), true)
    api.setState = set as typeof api.setState
    return init(set, get)
  })
}
