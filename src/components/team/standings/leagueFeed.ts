import { MINUTE } from '@/app/clock/calendar'
import type { Changes } from '@/app/markChanged'
import { sameId } from '@/app/readers'
import { rearrange } from '@/components/team/period/scoreboard'
import type { Followed } from '@/components/team/period/useLiveFeed'
import { followRow } from './followRow'
import { weekPoints, type LeagueTable } from './leagueTable'
import type { LiveStandings } from './liveStandingsRecord'
import type { StandingsReport } from './standingsRecord'

/** Writes live standings into the league's standings on the screen. */
export function followLeague(shown: LeagueTable, { week, standings }: LiveStandings): Followed {
  const changes: Changes = new Map()
  if (!standings || isOnScreen(shown, standings)) return { changes, matches: true }
  if (week !== shown.week || !shown.teams.length) return { changes, matches: false }

  let matches = true
  shown.updated = standings.updated
  for (const live of standings.teams) {
    const row = shown.teams.find(({ id }) => sameId(id, live.id))
    const change = row && followRow(row, live)
    if (!row) matches = false
    else if (change) changes.set(row, change)
  }
  if (changes.size) shown.lines = rearrange(shown.lines, weekPoints)
  return { changes, matches }
}

/** True if these live standings are already on the screen. The server changes `updated` whenever a row changes. */
export const isOnScreen = (shown: { updated?: string }, { updated }: { updated?: string }): boolean =>
  updated !== undefined && updated === shown.updated

/** ms between two checks while a tournament is played. Standings change less often than golfers' points. */
export const waitInPlay = 2 * MINUTE

/** Throws if a reply has no standings although the screen shows some, so that the screen keeps them. */
export function keepShownTable(shown: Pick<LeagueTable, 'teams'>, report: StandingsReport): StandingsReport {
  if (!report.standings && shown.teams.length) throw new Error('No standings available.')
  return report
}

/** Throws if the feed has no standings, which means that no tournament is being played. */
export function requireTable(feed: LiveStandings): LiveStandings {
  if (!feed.standings) throw new Error('No standings available.')
  return feed
}
