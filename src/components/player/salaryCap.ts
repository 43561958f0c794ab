import { amount } from '@/app/readers'
import type { Player } from './playerRecord'

/** A place in a lineup with its golfer. */
type Place = { player?: Player }

/**
 * The most that a lineup may cost, in millions. In the playoffs a team can have a cap of its own, which the server
 * sends as `razevivez`.
 */
export const CAP = 100

/** Compare in tenths of a million, since sums of decimals are inexact: 100.00000000000001 is not over the cap. */
const tenths = (millions: number) =>
  Math.sign(millions) * Math.round(Number((Math.abs(millions) * 10).toFixed(6)))

/** "99.5". Halves are rounded away from zero. */
export const money = (millions: number): string => (tenths(millions) / 10).toFixed(1)

export const salaryOf = ({ player }: Place): number => amount(player?.salary)

export const totalOf = (roster: Place[]): number => roster.reduce((sum, slot) => sum + salaryOf(slot), 0)

export const isOver = (total: number, cap: number): boolean => tenths(total) > tenths(cap)

/** The most that a new golfer for this place may cost. */
export const leftFor = (place: Place | undefined, roster: Place[], cap: number): number =>
  cap - totalOf(roster) + salaryOf(place ?? {})

/** The salary texts that every lineup record carries. `razevivez` is the salary cap. */
export function salaryTexts(roster: Place[], cap: number) {
  const total = totalOf(roster)
  return { razevivez: money(cap), salarytotal: money(total), salaryavail: money(cap - total) }
}
