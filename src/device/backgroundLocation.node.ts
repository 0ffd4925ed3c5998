import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { FollowOptions } from './backgroundLocation'
import { dataFolder } from './nodeData'

export type { FollowOptions, Positions } from './backgroundLocation'

/** Whether the phone allows it now, what the person says when asked, and whether the notice stands. */
export const background = { allowed: false, answer: true, hasNotice: false }

export const mayLocateInBackground = async () => background.allowed
export async function askToLocateInBackground() {
  background.allowed = background.answer
  return background.allowed
}

// The phone goes on when the app is closed, so this outlives a restart.
const file = join(dataFolder('.'), 'followed.json')
export const followed = (): Record<string, FollowOptions> =>
  existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')) : {}
const write = (tasks: Record<string, FollowOptions>) => writeFileSync(file, JSON.stringify(tasks))

export const isFollowing = async (task: string) => task in followed()
export async function startFollowing(task: string, options: FollowOptions) {
  write({ ...followed(), [task]: options })
  background.hasNotice = true
}
export async function stopFollowing(task: string) {
  const { [task]: _, ...others } = followed()
  write(others)
}
