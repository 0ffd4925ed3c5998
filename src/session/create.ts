import { create as createStore, type StoreApi, type UseBoundStore } from 'zustand'

type Update<T> = Partial<T> | ((state: T) => Partial<T>)
export type Store<T> = Omit<UseBoundStore<StoreApi<T>>, 'setState'> & {
  (): T
  <Selected>(selector: (state: T) => Selected): Selected
  setState(update: Update<T>): void
}

/** A store of one record, read by subscription with a selector or directly with `getState`. */
export function create<T extends object>(
  init: (set: (update: Update<T>) => void, get: () => T) => T,
): Store<T> {
  return createStore<T>()((set, get, api) => {
    // Every update publishes a new record, also one whose updater hands back the current record.
    const publish = (update: Update<T>) => set({ ...(typeof update === 'function' ? update(get()) : update) })
    api.setState = publish
    return init(publish, get)
  })
}
