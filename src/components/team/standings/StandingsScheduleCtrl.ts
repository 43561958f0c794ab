import { computed, ref, shallowRef } from 'vue'
import { logger } from '@/app/logger'
import { count, says } from '@/app/readers'
import { Outdated } from '@/app/request'
import { onScreen } from '@/app/screen'
import { useSettingsService } from '@/app/settings/SettingsService'
import { usePlace } from '@/app/usePlace'
import { $flash } from '@/components/flash'
import { useGameService } from '@/components/game/GameService'
import { useReportService } from '@/components/game/ReportService'
import { hideTabs } from '@/components/layout/useTabs'
import { usePeriodLoop } from '@/components/live/usePeriodLoop'
import { isActive, isBasic } from '@/components/login/access'
import { leaveWithoutTeam } from '@/components/team/leaveWithoutTeam'
import type { Trouble } from '@/components/team/period/usePeriodReport'
import { useScoreNotices } from '@/components/team/period/useScoreNotices'
import { useTeam } from '@/components/team/useTeam'
import { useUpgradeOffer } from '@/components/upgrade/useUpgradeOffer'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { scheduleLine, seasonSums } from './scheduleLines'
import { useStandingsService, type ScheduleReport } from './StandingsService'

const log = logger('StandingsScheduleCtrl')

/**
 * All matchups of the team in this season. In the Scores tab, a row opens its matchup; in the Standings tab, it opens
 * the standings of that period.
 */
export function StandingsScheduleCtrl() {
  const game = useGameService()
  const { state, params } = usePlace()
  const frame = useTeam()
  const { team, teamId, address } = frame
  const settings = useSettingsService()
  const notices = useScoreNotices()
  const { offer, answer: answerOffer } = useUpgradeOffer(frame)
  const inScores = state === 'member.team.boxscore-schedule'
  hideTabs()
  leaveWithoutTeam()

  const report = shallowRef<ScheduleReport>()
  const isLoading = ref(false)
  const trouble = ref<Trouble>()

  usePeriodLoop({ pass: () => load(), wait: () => useReportService().getExpiration() })

  async function load(force = false): Promise<void> {
    if (!isActive(team.value)) return notices.showDenied()
    isLoading.value = true
    try {
      report.value = await useStandingsService().getSchedule(force)
      trouble.value = undefined
    } catch (reason) {
      if (reason instanceof Outdated) return
      fail(reason)
      throw reason
    } finally {
      isLoading.value = false
    }
  }

  /** Handles a failed load. The schedule stays on the screen, unless the team has no access any more. */
  function fail(reason: unknown): void {
    log.warn('No schedule:', reason)
    if (says(`${reason}`, ['access denied'])) {
      report.value = undefined
      notices.showRefused(team.value)
    }
    trouble.value = settings.online ? 'failure' : 'connection'
  }

  async function doRefresh(): Promise<void> {
    $flash()
    track()
    // `fail` has dealt with it.
    await load(true).catch(() => {})
  }

  // ------------------------------------------------------------- what is shown

  const lines = computed(() =>
    (report.value?.matchups ?? []).map((matchup) => {
      const { period, playoffs, result } = matchup
      const place = `${address}/${inScores ? 'boxscore' : 'standings'}/${period}`
      // A period without a result hasn't started, so its row has no link.
      return { period, isRound: !!playoffs, line: { ...scheduleLine(matchup), address: result && place } }
    }),
  )

  /** The latest week that the team may see. */
  const current = () => (isBasic(team.value) ? game.hasStarted() : game.getCurrent()) || 0
  const asked = count(params.week)
  const opensOn = () => asked || current()

  /** The team's wins, losses and points in this season. */
  const sums = computed(() => {
    if (!report.value?.matchups.length) return undefined
    const isPlayoffs = report.value.matchups.some(({ period, playoffs }) => playoffs && period === current())
    return { ...seasonSums(report.value, isBasic(team.value)), isPlayoffs }
  })

  // ------------------------------------------------------------- each time the screen is entered

  onScreen({ shown: track })

  function track(): void {
    const { url } = game.getDetails()
    const name = team.value?.name
    const title = `Weekly Matchup Schedule${name ? ` for ${name}` : ''}`
    if (url) useAnalyticsService().trackView({ location: `${url}/team/${teamId}/matchup`, title })
  }

  return {
    back: `${address}/${inScores ? 'boxscore' : 'standings'}`,
    address,
    isActive: computed(() => isActive(team.value)),
    isLoading,
    trouble,
    lines,
    /** The address of the regular season's final standings. Only the schedule in the Standings tab links to them. */
    seasonAddress: inScores ? undefined : `${address}/standings/league`,
    sums,
    asked,
    opensOn,
    doRefresh,
    offer,
    answerOffer,
  }
}
