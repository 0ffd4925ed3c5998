import * as TaskManager from 'expo-task-manager'

export interface TaskDelivery<Data> {
  data: Data
  /** The system could not do what the task waits for. */
  error: unknown
}

/**
 * Names the work that the system may start the app for, with no screen open. Called from the app's entry file:
 * route files are not loaded then, and the system forgets a task that it finds undefined.
 */
export function defineBackgroundTask<Data>(
  name: string,
  handler: (delivery: TaskDelivery<Data>) => Promise<void>,
): void {
  if (TaskManager.isTaskDefined(name)) return
  TaskManager.defineTask<Data>(name, ({ data, error }) => handler({ data, error }))
}
