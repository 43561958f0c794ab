import { reactive } from 'vue'
import { markChanged } from '@/app/markChanged'
import { sameId } from '@/app/readers'
import { roundOf } from '@/components/game/roundOf'
import { useLiveStatsService, type LiveFeed } from '@/components/live/LiveStatsService'
import type { Followed } from '@/components/team/period/useLiveFeed'
import type { ReportQuery, ShownReport } from '@/components/team/period/useLoadedReport'
import type { StandingsRow } from '@/components/team/standings/standingsRecord'
import { useBoxscoreService, type BoxscoreReport, type ScoredSlot, type ScoredTeam } from './BoxscoreService'
import { endPlay, lineupOf } from './lineups'
import { followMatchup, readMatchup, reorder, type Matchup } from './matchup'

/** The matchup on a screen, and how reports and live feeds are written into it. */
export function useMatchup() {
  const shown = reactive<Matchup & ShownReport>({
    week: 0,
    playoffs: 0,
    teams: [],
    lines: [],
    isLoading: false,
    isKnown: false,
  })
  /** When the server told the newest of all points, on the device's clock. */
  let pointsAt = 0

  async function findReport({ week, other, force }: ReportQuery): Promise<BoxscoreReport> {
    const report = await useBoxscoreService().getBoxscore(week, other, force)
    // Part of an answer doesn't take the place of a whole one.
    const isPart = (!report.boxscore && shown.teams.length) || (!report.league && shown.lines.length > 1)
    if (isPart) throw new Error('No boxscore available.')
    return report
  }

  function showReport(report: BoxscoreReport): void {
    const { boxscore, arrived, pointsAt: arrivedAt = arrived } = report
    const week = boxscore?.week ?? shown.week
    const known = week === shown.week ? pointsOf(shown) : new Map<string, number>()
    // A stored report may be behind what live feeds have told of the league since.
    const isBehind = known.size > 0 && arrivedAt < pointsAt
    const matchup = readMatchup(report)
    // A report doesn't tell who plays: what the last feed said holds until the next one.
    if (week === shown.week) keepPlay(shown, matchup)
    if (isBehind) {
      for (const team of teamsOf(matchup)) team.total = known.get(`${team.id}`) ?? team.total
      matchup.lines = reorder(matchup.lines)
    }
    Object.assign(shown, matchup, { week, playoffs: roundOf(week, boxscore?.playoffs) })
    if (!isBehind) {
      pointsAt = arrivedAt
      markChanged(
        scoredOf(shown).flatMap(([key, one]) => {
          const before = known.get(key)
          if (!isNews(before, one.total)) return []
          one.fell = (one.total ?? 0) < before!
          return [one]
        }),
      )
    }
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

  /** What the scores don't tell of a team, the standings may. */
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
    addRecords,
  }
}

const teamsOf = ({ teams, lines }: Matchup): ScoredTeam[] => [
  ...new Set([...lines.flatMap(({ teams }) => teams), ...teams]),
]

/** What live feeds have told of a golfer's play goes over to his new record. */
function keepPlay(before: Matchup, now: Matchup): void {
  const known = new Map(scoredOf(before))
  for (const [key, one] of scoredOf(now)) {
    const { isLive, headline } = (known.get(key) ?? {}) as ScoredSlot
    if (headline) Object.assign(one, { isLive, headline })
  }
}

/** Everything with points, named by the team and golfer to whom they belong. */
const scoredOf = (matchup: Matchup): [string, ScoredTeam | ScoredSlot][] => [
  ...teamsOf(matchup).map((team): [string, ScoredTeam] => [`${team.id}`, team]),
  ...matchup.teams.flatMap(({ id, roster = [] }) =>
    roster.map((slot): [string, ScoredSlot] => [`${id}/${slot.id}/${slot.player?.id}`, slot]),
  ),
]

const pointsOf = (matchup: Matchup) =>
  new Map(scoredOf(matchup).map(([key, { total = 0 }]): [string, number] => [key, total]))

const isNews = (before: number | undefined, now = 0) => before !== undefined && before !== now
