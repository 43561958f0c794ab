import { amount } from '@/app/readers'
import type { Player } from './playerRecord'

/** A place in a lineup, with the golfer who stands there. */
type Place = { player?: Player }

/** Millions that a lineup may cost; a team's own cap replaces it in the playoffs. */
export const CAP = 100

/** Tenths: sums of decimals are off by a hair, and 100.00000000000001 is not over the cap. */
const tenths = (millions: number) =>
  Math.sign(millions) * Math.round(Number((Math.abs(millions) * 10).toFixed(6)))

/** "99.5"; a half is rounded away from zero. */
export const money = (millions: number): string => (tenths(millions) / 10).toFixed(1)

export const salaryOf = ({ player }: Place): number => amount(player?.salary)

export const totalOf = (roster: Place[]): number => roster.reduce((sum, slot) => sum + salaryOf(slot), 0)

export const isOver = (total: number, cap: number): boolean => tenths(total) > tenths(cap)

/** What a golfer for this place may cost, in place of the one who stands there. */
export const leftFor = (place: Place | undefined, roster: Place[], cap: number): number =>
  cap - totalOf(roster) + salaryOf(place ?? {})

/** The texts that every lineup carries. */
export function salaryTexts(roster: Place[], cap: number) {
  const total = totalOf(roster)
  return { razevivez: money(cap), salarytotal: money(total), salaryavail: money(cap - total) }
}
