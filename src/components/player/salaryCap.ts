import { amount } from '@/app/readers'
import type { Player } from './playerRecord'

/** A place in a lineup with its golfer. */
type Place = { player?: Player }

/**
 * The highest total salary of a lineup, in millions. In the playoffs a team may have a higher cap, which the server
 * sends as `razevivez`.
 */
export const CAP = 100

/**
 * Converts millions to tenths of a million. Compare these whole numbers, since sums of decimals are inexact:
 * 100.00000000000001 is not over the cap.
 */
const tenths = (millions: number) =>
  Math.sign(millions) * Math.round(Number((Math.abs(millions) * 10).toFixed(6)))

/** Formats an amount with one decimal: "99.5". */
export const withOneDecimal = (millions: number): string => (tenths(millions) / 10).toFixed(1)

export const salaryOf = ({ player }: Place): number => amount(player?.salary)

export const totalOf = (roster: Place[]): number => roster.reduce((sum, slot) => sum + salaryOf(slot), 0)

const isOverCap = (total: number, cap: number): boolean => tenths(total) > tenths(cap)

/** Returns for example "$1.5 over the $100 salary cap.", or `undefined` if the lineup is cheap enough. */
export const capProblem = (total: number, cap: number): string | undefined =>
  cap > 0 && isOverCap(total, cap)
    ? `$${withOneDecimal(total - cap)} over the $${cap.toFixed(0)} salary cap.`
    : undefined

/** How much a new golfer in this place may cost. */
export const salaryLeftFor = (place: Place | undefined, roster: Place[], cap: number): number =>
  cap - totalOf(roster) + salaryOf(place ?? {})

/** Texts for the salary cap (`razevivez`), a lineup's total salary and the money left. */
export function salaryTexts(roster: Place[], cap: number) {
  const total = totalOf(roster)
  return {
    razevivez: withOneDecimal(cap),
    salarytotal: withOneDecimal(total),
    salaryavail: withOneDecimal(cap - total),
  }
}
