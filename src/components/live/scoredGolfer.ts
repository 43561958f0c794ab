import { figure, list, withFigures } from '@/app/readers'
import { readPlayer, type Player } from '@/components/player/playerRecord'
import type { StatLine } from '@/components/player/readPeriodStats'

/** A golfer with their points of a period. */
export interface ScoredGolfer extends Player {
  salary?: number
  /** Absent until the golfer has started. Afterwards it may be 0. */
  total?: number
  /** The points in lineups where Benchsafe covers the golfer; they replace `total`. See `pointsOf`. */
  protected?: number
  stats?: StatLine[]
}

export function readScoredGolfer({ stats, ...data }: Record<string, unknown>): ScoredGolfer {
  const golfer = readPlayer(withFigures(data, 'salary', 'total', 'protected')) as ScoredGolfer
  return stats ? { ...golfer, stats: list(stats as StatLine[]).map(readLine) } : golfer
}

const readLine = (line: StatLine): StatLine => ({ ...line, value: figure(line.value) ?? line.value })

/** The points that a golfer earns for a team; undefined until the golfer has started. */
export const pointsOf = (golfer: ScoredGolfer | undefined, isCovered: boolean): number | undefined =>
  (isCovered ? golfer?.protected : undefined) ?? golfer?.total
