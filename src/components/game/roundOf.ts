import { useGameService } from './GameService'

/** The playoff round of a period. `reported` is the server's own value; without it, the round is computed. */
export function roundOf(week: number, reported?: number): number {
  const { getCurrent, getDetails, hasStarted, isInPlayoffs } = useGameService()
  if (!week) return 0
  if (reported !== undefined) return reported
  const round = hasStarted() && week <= (getCurrent() || 0) && isInPlayoffs(week)
  return typeof round === 'number' ? round : Math.max(week - getDetails().season, 0)
}
