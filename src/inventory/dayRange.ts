import { inventoryDateFilter, inventoryFilterDay } from '@/domain'

/** Two days as typed or two instants as sent; an empty text leaves that end open. */
export type DayRange = { dateFrom: string; dateTo: string }

export const daysOf = ({ dateFrom, dateTo }: DayRange): DayRange => ({
  dateFrom: inventoryFilterDay(dateFrom),
  dateTo: inventoryFilterDay(dateTo),
})

/** From the first moment of one day to the last of the other; nothing when one of them is no day. */
export function instantsOf({ dateFrom, dateTo }: DayRange): DayRange | undefined {
  const instants = { dateFrom: inventoryDateFilter(dateFrom), dateTo: inventoryDateFilter(dateTo, true) }
  const isWrong = (dateFrom && !instants.dateFrom) || (dateTo && !instants.dateTo)
  return isWrong ? undefined : instants
}
