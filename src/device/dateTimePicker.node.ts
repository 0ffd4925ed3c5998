import type { DateTimePickOptions } from './dateTimePicker'

/** What the person picks next, in order, and what the pickers opened at; without an answer they cancel. */
export const picks: (Date | null)[] = []
export const openedAt: Date[] = []

async function pick(value: Date, _options?: DateTimePickOptions) {
  openedAt.push(value)
  return picks.shift() ?? null
}

export const pickDate = (value = new Date(), options?: DateTimePickOptions) => pick(value, options)
export const pickTime = pickDate
