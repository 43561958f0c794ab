import { count } from '@/app/readers'
import { useGameService } from '@/components/game/GameService'
import { useLoginService, type Team } from '@/components/login/LoginService'

interface Season {
  /** Number of regular periods; the playoffs follow. */
  season: number
  current: number
}

/** Writes a period's points into the record of the selected team, which My Teams and the side menu show. */
export function updateTeamPoints(week: number, points: number): void {
  const login = useLoginService()
  const { getCurrent, getDetails } = useGameService()
  const team = login.getSelectedTeam()
  if (!team) return
  const updated = withPoints(team, week, points, {
    season: getDetails().season,
    current: count(getCurrent()),
  })
  if (updated) login.updateTeam(updated, false)
}

/**
 * Returns the team with its points of a period, or undefined if the team has them already or knows a later period.
 */
export function withPoints(team: Team, week: number, points: number, game: Season): Team | undefined {
  const known = count(team.week)
  if (week < (known || game.current)) return undefined
  if (known === week && team.points?.week === points) return undefined
  const before = totalBefore(team, week, game)
  return { ...team, week, points: { week: points, ...(before !== undefined && { total: before + points }) } }
}

/** The season's points without this period's. In the playoffs, the total counts from their first round. */
function totalBefore({ week: known, points = {} }: Team, week: number, { season }: Season) {
  if (week === 1 || week === season + 1) return 0
  if (points.total === undefined || count(known) < week) return points.total
  return points.total - (points.week ?? 0)
}
