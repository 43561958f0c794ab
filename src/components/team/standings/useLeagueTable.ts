import { reactive } from 'vue'
import { roundOf } from '@/components/game/roundOf'
import type { ReportQuery, ShownReport } from '@/components/team/period/useLoadedReport'
import { followLeague, inPlay, waitInPlay } from './leagueFeed'
import { readTable, type LeagueTable } from './leagueTable'
import { useLiveStandingsService, type LiveStandings } from './LiveStandingsService'
import { useStandingsService, type StandingsReport } from './StandingsService'

interface Shown extends LeagueTable, ShownReport {
  /** The member has a buddy league. */
  hasBuddies: boolean
}

/** A league's table on a screen, and how it comes there. */
export function useLeagueTable() {
  const shown = reactive<Shown>({
    week: 0,
    playoffs: 0,
    teams: [],
    lines: [],
    hasBuddies: false,
    isLoading: false,
    isKnown: false,
  })

  function showReport(report: StandingsReport): void {
    const { standings, buddies } = report
    const week = standings?.week ?? shown.week
    Object.assign(shown, readTable(report, week), {
      week,
      playoffs: roundOf(week, standings?.playoffs),
      updated: undefined,
      hasBuddies: (buddies?.teams.length ?? 0) > 1,
    })
  }

  return {
    shown,
    findReport: ({ week, force }: ReportQuery) => useStandingsService().getStandings(week, force),
    showReport,
    clear: () => void Object.assign(shown, { teams: [], lines: [] }),
    findFeed: async (force: boolean) =>
      inPlay(await useLiveStandingsService().findByLeagueId(shown.week, force)),
    followFeed: (feed: LiveStandings) => followLeague(shown, feed),
    waitInPlay,
    startsQuietly: true,
    hasExpired: (week: number) => useStandingsService().hasExpired('standings', week || undefined),
  }
}
