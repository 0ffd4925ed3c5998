import type { TaskDelivery } from './backgroundTask'

export type { TaskDelivery } from './backgroundTask'

/** A browser starts no page for work in the background. */
export function defineBackgroundTask<Data>(
  _name: string,
  _handler: (delivery: TaskDelivery<Data>) => Promise<void>,
): void {}
