import { computed, ref } from 'vue'
import { onScreen } from '@/app/screen'
import { useGameService } from '@/components/game/GameService'
import { isActive } from '@/components/login/access'
import { useMember } from '@/components/member/useMember'
import { leaveWithoutTeam } from '@/components/team/leaveWithoutTeam'
import { isDisabled, isRival } from '@/components/team/period/matchupRules'
import type { ShownReport } from '@/components/team/period/useLoadedReport'
import type { PeriodReport } from '@/components/team/period/usePeriodReport'
import { useTeam } from '@/components/team/useTeam'
import { useUpgradeOffer } from '@/components/upgrade/useUpgradeOffer'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import type { TableRow } from './standingsRecord'

interface Page {
  report: PeriodReport
  shown: ShownReport
  /** The week that the schedule highlights when it opens; 0 for the current one. */
  schedule(): number
  /** Returns the address and title that are reported as a page view. The address is added to that of the team. */
  view(): [address: string, title: string]
}

/** The common logic of all pages with standings: access to matchups, buttons and notices. */
export function useStandingsPage({ report, shown, schedule, view }: Page) {
  const frame = useTeam()
  const { team, teamId, address } = frame
  leaveWithoutTeam()
  const { mycodes, myleagues } = useMember()
  const { calendar, trouble, liveStatus } = report
  const { offer, promptForUpgrade, answer, isOffered, opensMore } = useUpgradeOffer(frame)

  const mine = computed(() => ({ team: team.value, codes: mycodes.value, leagues: myleagues.value }))
  const period = computed(() => ({ isPlayoffs: shown.playoffs > 0, isFinal: !calendar.isScored }))

  /** The address of the schedule, if the member has come from there. The back arrow then leads to it. */
  const back = ref<string>()

  onScreen({
    entering() {
      const before = String(window.history.state?.back ?? '')
      back.value = before.startsWith(`${address}/reports/schedule/`) ? before : undefined
    },
    shown: track,
  })

  function track(): void {
    const { url } = useGameService().getDetails()
    const [place, title] = view()
    if (url) useAnalyticsService().trackView({ location: `${url}/team/${teamId}/${place}`, title })
  }

  async function doRefresh(): Promise<void> {
    track()
    await report.refresh()
  }

  return {
    /** True if the member has no access to the matchup of these teams. */
    isClosed: (teams: TableRow[]) => isDisabled(teams, mine.value, period.value),
    isRival: (team: TableRow) => isRival(team, mine.value),
    page: {
      back,
      shown,
      trouble,
      liveStatus,
      isActive: computed(() => isActive(team.value)),
      schedule: computed(() =>
        !shown.isLoading && shown.week > 0 && isActive(team.value)
          ? {
              address: `${address}/reports/schedule/${schedule()}`,
              badge: shown.playoffs ? `R${shown.playoffs}` : String(shown.week),
            }
          : undefined,
      ),
      canUpgrade: computed(() => !shown.isLoading && opensMore(shown.week, calendar.current)),
      isOffered,
      doRefresh,
      offer,
      promptForUpgrade,
      answerOffer: answer,
    },
  }
}

export type StandingsPage = ReturnType<typeof useStandingsPage>['page']
