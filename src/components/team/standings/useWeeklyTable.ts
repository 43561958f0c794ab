/*
 * Keeps the best 100 teams, the buddies and the selected team's own row in one reactive object.
 * Reports overwrite it through `showReport`, and live feeds change it through `followFeed`. A feed
 * is looked up by the week that the last report has stored, so a report has to be shown first.
 */
import { reactive } from 'vue'
import { roundOf } from '@/components/game/roundOf'
import { useLoginService } from '@/components/login/LoginService'
import type { ReportQuery, ShownReport } from '@/components/team/period/useLoadedReport'
import { followWeekly } from './followWeekly'
import { requireTable, keepShownTable, waitInPlay } from './leagueFeed'
import { useLiveStandingsService, type LiveStandings } from './LiveStandingsService'
import { readWeekly, type WeeklyTable } from './readWeekly'
import { useStandingsService, type StandingsReport } from './StandingsService'

/** The data of the screen with the best 100 teams. Updates it with reports and live feeds. */
export function useWeeklyTable() {
  const shown = reactive<WeeklyTable & ShownReport>({
    week: 0,
    playoffs: 0,
    teams: [],
    buddies: [],
    isLoading: false,
    isKnown: false,
  })

  function showReport(report: StandingsReport): void {
    const week = report.standings?.week ?? shown.week
    // The round is worked out before the rows are read, because `readWeekly` needs it.
    const playoffs = roundOf(week, report.standings?.playoffs)
    Object.assign(shown, readWeekly(report, playoffs), { week, playoffs, updated: undefined })
    // The server may leave out the owner's name in the selected team's row. The owner is the signed-in member.
    const { firstname: first, lastname: last } = useLoginService().getMember() ?? {}
    // A missing first name replaces both names. The row is changed through `shown`, so Vue notices
    // it.
    if (shown.own && !shown.own.first) Object.assign(shown.own, { first, last })
  }

  return {
    shown,
    findReport: async ({ week, force }: ReportQuery) =>
      keepShownTable(shown, await useStandingsService().getWeekly(week, force)),
    showReport,
    // `own` has to be named here: `Object.assign` leaves keys that it isn't given, and the old row
    // would stay.
    clear: () => void Object.assign(shown, { teams: [], buddies: [], own: undefined }),
    findFeed: async (force: boolean) =>
      requireTable(await useLiveStandingsService().findByWeek(shown.week, force)),
    followFeed: (feed: LiveStandings) => followWeekly(shown, feed),
    waitInPlay,
    startsQuietly: true,
    hasExpired: (week: number) => useStandingsService().hasExpired('week', week || undefined),
  }
}
