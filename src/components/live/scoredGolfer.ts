import { figure, list, withFigures } from '@/app/readers'
import { readPlayer, type Player } from '@/components/player/playerRecord'
import type { StatLine } from '@/components/player/readPeriodStats'

/** A golfer with what he has reached in a period. */
export interface ScoredGolfer extends Player {
  salary?: number
  /** Absent until he has started; 0 is a total. */
  total?: number
  /** Counts in place of `total` where Benchsafe covers him: see `pointsOf`. */
  protected?: number
  stats?: StatLine[]
}

export function readScoredGolfer({ stats, ...data }: Record<string, unknown>): ScoredGolfer {
  const golfer = readPlayer(withFigures(data, 'salary', 'total', 'protected')) as ScoredGolfer
  return stats ? { ...golfer, stats: list(stats as StatLine[]).map(readLine) } : golfer
}

const readLine = (line: StatLine): StatLine => ({ ...line, value: figure(line.value) ?? line.value })

/** What a golfer brings a team; nothing until he has started. */
export const pointsOf = (golfer: ScoredGolfer | undefined, isCovered: boolean): number | undefined =>
  (isCovered ? golfer?.protected : undefined) ?? golfer?.total
