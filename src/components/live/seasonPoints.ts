import { count } from '@/app/readers'
import { useGameService } from '@/components/game/GameService'
import { useLoginService, type Team } from '@/components/login/LoginService'

interface Season {
  /** Regular periods; the playoffs follow. */
  season: number
  current: number
}

/** What the selected team has reached in a period shows everywhere, not only where it was asked for. */
export function takePoints(week: number, points: number): void {
  const login = useLoginService()
  const { getCurrent, getDetails } = useGameService()
  const team = login.getTeam()
  if (!team) return
  const news = withPoints(team, week, points, {
    season: getDetails().season,
    current: count(getCurrent()),
  })
  if (news) login.updateTeam(news, false)
}

/** The team with its points of a period. Nothing when they are no news, or older than what is known. */
export function withPoints(team: Team, week: number, points: number, game: Season): Team | undefined {
  const known = count(team.week)
  if (week < (known || game.current)) return undefined
  if (known === week && team.points?.week === points) return undefined
  const before = totalBefore(team, week, game)
  return { ...team, week, points: { week: points, ...(before !== undefined && { total: before + points }) } }
}

/** Points of the season without those of this period; in the playoffs, of the playoffs. */
function totalBefore({ week: known, points = {} }: Team, week: number, { season }: Season) {
  if (week === 1 || week === season + 1) return 0
  if (points.total === undefined || count(known) < week) return points.total
  return points.total - (points.week ?? 0)
}
