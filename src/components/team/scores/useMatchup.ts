import { reactive } from 'vue'
import { markChanged, noteChange, type Changes } from '@/app/markChanged'
import { sameId } from '@/app/readers'
import { roundOf } from '@/components/game/roundOf'
import { useLiveStatsService, type LiveFeed } from '@/components/live/LiveStatsService'
import type { Followed } from '@/components/team/period/useLiveFeed'
import type { ReportQuery, ShownReport } from '@/components/team/period/useLoadedReport'
import type { StandingsRow } from '@/components/team/standings/standingsRecord'
import { useBoxscoreService, type BoxscoreReport, type ScoredSlot, type ScoredTeam } from './BoxscoreService'
import { endLive, endPlay, lineupOf } from './lineups'
import { followMatchup, readMatchup, reorder, type Matchup } from './matchup'

/** The data of a matchup screen. Updates it with reports and live feeds. */
export function useMatchup() {
  const shown = reactive<Matchup & ShownReport>({
    week: 0,
    playoffs: 0,
    teams: [],
    lines: [],
    isLoading: false,
    isKnown: false,
  })
  /** When the newest points arrived, in ms on the device's clock. */
  let pointsAt = 0

  async function findReport({ week, other, force }: ReportQuery): Promise<BoxscoreReport> {
    const report = await useBoxscoreService().getBoxscore(week, other, force)
    // If the screen shows a matchup and its league, don't replace them with a reply that lacks one of them.
    const isPart = (!report.boxscore && shown.teams.length) || (!report.league && shown.lines.length > 1)
    if (isPart) throw new Error('No boxscore available.')
    return report
  }

  function showReport(report: BoxscoreReport): void {
    const { boxscore, arrived, pointsAt: arrivedAt = arrived } = report
    const week = boxscore?.week ?? shown.week
    const known = new Map(week === shown.week ? scoredOf(shown) : [])
    // A cached report may be older than the points that live feeds have brought. Keep the newer points then.
    const isBehind = known.size > 0 && arrivedAt < pointsAt
    const changes: Changes = new Map()
    Object.assign(shown, readMatchup(report), { week, playoffs: roundOf(week, boxscore?.playoffs) })
    for (const [key, record] of scoredOf(shown)) {
      const before = known.get(key)
      if (!before) continue
      // Reports don't tell who is playing. Keep what the last live feed said about the golfer until the next one
      // arrives.
      if ('headline' in before) Object.assign(record, { isLive: before.isLive, headline: before.headline })
      if (isBehind) record.total = before.total
      else noteChange(changes, record, before.total, record.total)
    }
    markChanged(changes)
    if (isBehind) shown.lines = reorder(shown.lines)
    else pointsAt = arrivedAt
  }

  async function findFeed(force: boolean): Promise<LiveFeed> {
    const feed = await useLiveStatsService().findByTeamId(shown.other, shown.week, force)
    const hasGolfers = shown.teams.some((team) => lineupOf(team).length > 0)
    if (hasGolfers && !feed.player.length) throw new Error('No live stats available.')
    return feed
  }

  function followFeed(feed: LiveFeed, isPlayed: boolean): Followed {
    pointsAt = feed.arrived
    return followMatchup(shown, feed, isPlayed)
  }

  /** Adds records and ranks from the standings, if the report doesn't have them. */
  function addRecords(rows: StandingsRow[]): void {
    for (const team of teamsOf(shown)) {
      const row = rows.find(({ id }) => sameId(id, team.id))
      const { wins, losses, ties, streak, rank, divrank, playoffid } = row ?? {}
      const missing = Object.entries({ wins, losses, ties, streak, rank, divrank, playoffid }).filter(
        ([name]) => team[name as keyof ScoredTeam] === undefined,
      )
      Object.assign(team, Object.fromEntries(missing))
    }
  }

  return {
    shown,
    findReport,
    showReport,
    clear: () => void Object.assign(shown, { teams: [], lines: [] }),
    findFeed,
    followFeed,
    endPlay: () => endPlay(shown.teams),
    endLive: () => endLive(shown.teams),
    addRecords,
  }
}

const teamsOf = ({ teams, lines }: Matchup): ScoredTeam[] => [
  ...new Set([...lines.flatMap(({ teams }) => teams), ...teams]),
]

/**
 * All teams and golfers on the screen, with a key for each. The key stays the same when a new report arrives, so that
 * the points of both can be compared.
 */
const scoredOf = (matchup: Matchup): [string, ScoredTeam | ScoredSlot][] => [
  ...teamsOf(matchup).map((team): [string, ScoredTeam] => [`${team.id}`, team]),
  ...matchup.teams.flatMap(({ id, roster = [] }) =>
    roster.map((slot): [string, ScoredSlot] => [`${id}/${slot.id}/${slot.player?.id}`, slot]),
  ),
]
