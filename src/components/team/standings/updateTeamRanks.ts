import { count, list, sameId } from '@/app/readers'
import { useGameService } from '@/components/game/GameService'
import { isBasic } from '@/components/login/access'
import { useLoginService } from '@/components/login/LoginService'
import type { Team } from '@/components/login/memberRecord'
import type { StandingsRow, TableKind } from './standingsRecord'

type Row = Partial<StandingsRow>
type Group = Record<string, number | undefined>

/**
 * Copies the selected team's ranks, wins and points from the standings to the member's record, so that My Teams shows
 * them, too.
 */
export function updateTeamRanks(kind: TableKind, week: number | undefined, rows?: Row | Row[]): void {
  const login = useLoginService()
  const game = useGameService()
  const team = login.getSelectedTeam()
  const row = list(rows).find(({ id }) => sameId(id, team?.id))
  const current = isBasic(team) ? game.hasStarted() : game.getCurrent()
  if (!team || !row || !week || !current) return
  if (week !== current && week < count(team.week)) return
  // Basic teams may look at this week's table, but My Teams must not show their points before the week has ended.
  if (isBasic(team) && week > current) return
  const changed = withRanks(team, week, row, kind)
  if (changed) login.updateTeam(changed, false)
}

/** Returns the team with the ranks and points of this row, or `undefined` if the team already has them. */
function withRanks(team: Team, week: number, row: Row, kind: TableKind): Team | undefined {
  const { wins, losses, ties, rank, divrank, overall } = row
  const reported: Record<string, Group> = {
    points: { week: row.week, total: row.total },
    ...(kind === 'standings'
      ? { rank: { league: rank, division: divrank }, record: { wins, losses, ties } }
      : { rank: { number: overall, week: rank } }),
  }
  // The team may have moved to another league.
  const leagues = { leagueid: row.leagueid ?? team.leagueid, playoffid: row.playoffid ?? team.playoffid }
  let isChanged =
    count(team.week) !== week ||
    `${leagues.leagueid}/${leagues.playoffid}` !== `${team.leagueid}/${team.playoffid}`
  const groups = Object.entries(reported).map(([name, group]) => {
    const held = team[name] as Group | undefined
    const fields = Object.entries(group).filter(([, value]) => value !== undefined)
    isChanged ||= fields.some(([field, value]) => held?.[field] !== value)
    return [name, { ...held, ...Object.fromEntries(fields) }]
  })
  return isChanged ? { ...team, ...leagues, ...Object.fromEntries(groups), week } : undefined
}
