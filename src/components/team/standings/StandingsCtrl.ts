import { computed } from 'vue'
import { sameId } from '@/app/readers'
import { usePlace } from '@/app/usePlace'
import { useGameService } from '@/components/game/GameService'
import { roundOf } from '@/components/game/roundOf'
import { isActive, isBasic, refreshesAfterScoring } from '@/components/login/access'
import { includesTeam } from '@/components/team/period/scoreboard'
import { usePeriodReport } from '@/components/team/period/usePeriodReport'
import { useTeam } from '@/components/team/useTeam'
import { playoffLeagues, sectionsOf } from './leagueTable'
import type { TableRow } from './standingsRecord'
import { standingsTabs } from './standingsTabs'
import { useLeagueTable } from './useLeagueTable'
import { useStandingsPage } from './useStandingsPage'

type Id = number | string

/** Name of the address that shows the regular season's final standings, even during the playoffs. */
const FINAL = 'member.team.standings-league'

/** The league's standings. Before the season, it lists the league's members. */
export function StandingsCtrl() {
  const game = useGameService()
  const { team, teamId, address } = useTeam()
  const isFinal = usePlace().state === FINAL

  /** The latest week that the team may see. */
  const latest = () => (isBasic(team.value) ? game.hasStarted() : game.getCurrent()) || 0
  const fixed = {
    get week() {
      return Math.min(latest(), game.getDetails().season)
    },
  }
  const table = useLeagueTable()
  const { shown } = table
  const report = usePeriodReport({ ...table, address: isFinal ? fixed : { week: 0 } })
  const { calendar } = report
  const { isClosed, page } = useStandingsPage({
    report,
    shown,
    schedule: () => 0,
    view() {
      const { name } = game.getDetails()
      return [`standings/${isFinal ? 'league' : ''}`, name ? `Standings for ${name}` : 'Standings']
    },
  })

  const title = computed(() =>
    shown.week || calendar.current || !game.isKnown() ? 'League Standings' : 'League Members',
  )
  const subtitle = computed(() => {
    const { week, playoffs, teams } = shown
    if (!week) return undefined
    if (isFinal && roundOf(latest())) return 'Regular Season'
    return playoffs ? `${playoffLeagues(teams)[0]?.name ?? 'Playoff'} Round ${playoffs}` : `Week ${week}`
  })

  const sections = computed(() => (shown.teams.length > 1 ? sectionsOf(shown) : []))
  const scoresAddress = (id: Id) => `${address}/boxscore/${shown.week}/${encodeURIComponent(id)}`

  /** Returns the link of a row. Before the season rows have no link; later, most teams of other members have none. */
  function wayTo(row: TableRow) {
    const isOpen = shown.week > 0 && !isClosed([row])
    return {
      isOwn: sameId(row.id, teamId),
      isDimmed: shown.playoffs > 0 && !isOpen,
      address: isOpen ? scoresAddress(row.id) : undefined,
    }
  }

  const lines = computed(() =>
    shown.lines.map((line) => {
      const isOwn = includesTeam(line, teamId)
      const team = isOwn ? teamId : line.teams[0]!.id
      return { line, team, isOwn, isDisabled: isClosed(line.teams) }
    }),
  )

  /**
   * Appears if there are no standings: a text, or `{ what }` with the name of the standings that will appear here
   * later. `undefined` before the season.
   */
  const empty = computed(() => {
    const { current } = calendar
    if (!current) return undefined
    if (shown.teams.length === 1) return "Your team isn't in a league yet."
    const round = roundOf(current)
    const period = round ? `playoff round ${round}` : `week ${current}`
    return refreshesAfterScoring(team.value)
      ? { what: `${period} standings`, sooner: 'your standings' }
      : `Standings for ${period} not yet available.`
  })

  const tabs = computed(() =>
    shown.week > 0 && isActive(team.value) && (!shown.isKnown || shown.teams.length > 1)
      ? standingsTabs(address, shown.week)
      : [],
  )

  return { page, shown, title, subtitle, tabs, sections, wayTo, lines, scoresAddress, empty }
}
