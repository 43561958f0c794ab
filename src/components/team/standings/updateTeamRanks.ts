import { count, list, sameId } from '@/app/readers'
import { useGameService } from '@/components/game/GameService'
import { isBasic } from '@/components/login/access'
import { useLoginService } from '@/components/login/LoginService'
import type { Team } from '@/components/login/memberRecord'
import type { StandingsRow, TableKind } from './standingsRecord'

type Row = Partial<StandingsRow>
type Group = Record<string, number | undefined>

/** Writes the selected team's ranks, record and points into its record, which My Teams and other screens show. */
export function updateTeamRanks(kind: TableKind, week: number | undefined, rows?: Row | Row[]): void {
  const login = useLoginService()
  const game = useGameService()
  const team = login.getTeam()
  const row = list(rows).find(({ id }) => sameId(id, team?.id))
  const current = isBasic(team) ? game.hasStarted() : game.getCurrent()
  if (!team || !row || !week || !current) return
  if (week !== current && week < count(team.week)) return
  // Such a team may look at the running period's table, but My Teams doesn't show its points yet.
  if (isBasic(team) && week > current) return
  const news = withRanks(team, week, row, kind)
  if (news) login.updateTeam(news, false)
}

/** The team with the figures of its row in a table; undefined if it has them already. */
function withRanks(team: Team, week: number, row: Row, kind: TableKind): Team | undefined {
  const { wins, losses, ties, rank, divrank, overall } = row
  const told: Record<string, Group> = {
    points: { week: row.week, total: row.total },
    ...(kind === 'standings'
      ? { rank: { league: rank, division: divrank }, record: { wins, losses, ties } }
      : { rank: { number: overall, week: rank } }),
  }
  // A team may have changed leagues.
  const leagues = { leagueid: row.leagueid ?? team.leagueid, playoffid: row.playoffid ?? team.playoffid }
  let isNews =
    count(team.week) !== week ||
    `${leagues.leagueid}/${leagues.playoffid}` !== `${team.leagueid}/${team.playoffid}`
  const groups = Object.entries(told).map(([name, group]) => {
    const held = team[name] as Group | undefined
    const fields = Object.entries(group).filter(([, value]) => value !== undefined)
    isNews ||= fields.some(([field, value]) => held?.[field] !== value)
    return [name, { ...held, ...Object.fromEntries(fields) }]
  })
  return isNews ? { ...team, ...leagues, ...Object.fromEntries(groups), week } : undefined
}
