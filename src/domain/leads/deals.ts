import type { DealStatus } from '../base/enums'
import { sumRupees, wholeRupees } from '../base/money'

/** What a deal is worth to the firm. */
export interface DealMoney {
  status: DealStatus
  dealValue: number
  /** A fixed amount goes before a percentage, also when it is 0. */
  commissionAmount?: number | null
  /** Of the deal's value. */
  commissionPct?: number | null
  /** Collected so far. */
  commissionReceived?: number | null
}

type Commission = Omit<DealMoney, 'status'>

/** The percentage becomes a whole number first: 1.15 is a little less for the engine, and half a rupee would be lost. */
const percentOf = (value: number, percent: number): number =>
  (value * Math.round(percent * 10_000)) / 1_000_000

export const dealCommission = ({ dealValue, commissionAmount, commissionPct }: Commission): number =>
  wholeRupees(commissionAmount ?? percentOf(dealValue, commissionPct ?? 0))

/** In per cent, 100 at most. */
export function collectedShare(deal: Commission): number {
  const commission = dealCommission(deal)
  return commission ? Math.min(100, (100 * (deal.commissionReceived ?? 0)) / commission) : 0
}

/** Only closed deals count. */
export function dealTotals(deals: readonly DealMoney[]) {
  const closed = deals.filter(({ status }) => status === 'CLOSED')
  const earned = sumRupees(closed.map(dealCommission))
  const received = sumRupees(closed.map(({ commissionReceived }) => commissionReceived))
  return {
    count: closed.length,
    value: sumRupees(closed.map(({ dealValue }) => dealValue)),
    earned,
    received,
    pending: Math.max(0, earned - received),
  }
}
