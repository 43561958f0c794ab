/*
 * Keeps the league's table in one reactive object that both reports and live feeds write to.
 * `showReport` replaces the lines and stores the week, `findFeed` then asks for the live table of
 * that stored week, and `followFeed` applies the feed to the same object.
 */
import { reactive } from 'vue'
import { roundOf } from '@/components/game/roundOf'
import type { ReportQuery, ShownReport } from '@/components/team/period/useLoadedReport'
import { followLeague, requireTable, keepShownTable, waitInPlay } from './leagueFeed'
import { readTable, type LeagueTable } from './leagueTable'
import { useLiveStandingsService, type LiveStandings } from './LiveStandingsService'
import { useStandingsService, type StandingsReport } from './StandingsService'

/** The data of the league's standings screen. Updates it with reports and live feeds. */
export function useLeagueTable() {
  const shown = reactive<LeagueTable & ShownReport>({
    week: 0,
    playoffs: 0,
    teams: [],
    lines: [],
    isLoading: false,
    isKnown: false,
  })

  function showReport(report: StandingsReport): void {
    const { standings } = report
    // The week in the reply wins; if the reply has no table, the week shown so far stays.
    const week = standings?.week ?? shown.week
    Object.assign(shown, readTable(report, week), {
      week,
      playoffs: roundOf(week, standings?.playoffs),
      updated: undefined,
    })
  }

  return {
    shown,
    findReport: async ({ week, force }: ReportQuery) =>
      keepShownTable(shown, await useStandingsService().getStandings(week, force)),
    showReport,
    // The week isn't cleared, because `findFeed` and `showReport` still read it.
    clear: () => void Object.assign(shown, { teams: [], lines: [] }),
    findFeed: async (force: boolean) =>
      requireTable(await useLiveStandingsService().findByLeagueId(shown.week, force)),
    followFeed: (feed: LiveStandings) => followLeague(shown, feed),
    waitInPlay,
    startsQuietly: true,
    hasExpired: (week: number) => useStandingsService().hasExpired('standings', week || undefined),
  }
}
