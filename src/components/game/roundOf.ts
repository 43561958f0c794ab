import { useGameService } from './GameService'

/** The playoff round of a period, computed when the server doesn't tell it. */
export function roundOf(week: number, told?: number): number {
  const { getCurrent, getDetails, hasStarted, isInPlayoffs } = useGameService()
  if (!week) return 0
  if (told !== undefined) return told
  const round = hasStarted() && week <= (getCurrent() || 0) && isInPlayoffs(week)
  return typeof round === 'number' ? round : Math.max(week - getDetails().season, 0)
}
