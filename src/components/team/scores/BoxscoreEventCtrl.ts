/*
 * Provides the state and actions of the screen for one tournament. The week and event in the
 * address go to `useTournament`, and its reactive `shown` feeds everything else: title, lineups,
 * remaining golfers, notice and the view reported to analytics. The lineups and the whole field
 * are built from the same golfers, and the statistics window looks up its row in one or the other.
 * Opening a golfer marks the tapped row, and the screen's enter and leave hooks clear that mark.
 */
import { computed, ref } from 'vue'
import { useRouter } from 'vue-router'
import { openTapped } from '@/app/openTapped'
import { count, sameId } from '@/app/readers'
import { onScreen } from '@/app/screen'
import { usePlace } from '@/app/usePlace'
import { useGameService } from '@/components/game/GameService'
import { hideTabs } from '@/components/layout/useTabs'
import { leaveWithoutTeam } from '@/components/team/leaveWithoutTeam'
import { useTeam } from '@/components/team/useTeam'
import { useUpgradeOffer } from '@/components/upgrade/useUpgradeOffer'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { leaderRows, teamRows } from './tournamentGolfers'
import { useGolferStats } from './useGolferStats'
import { useTournament } from './useTournament'

type Id = number | string

/**
 * A tournament with its golfers. First come those in the two lineups of the member's matchup, then all others by
 * points.
 */
export function BoxscoreEventCtrl() {
  const router = useRouter()
  const game = useGameService()
  const { params } = usePlace()
  const frame = useTeam()
  const { address, teamId } = frame
  const { week = '', eventId = '' } = params
  leaveWithoutTeam()
  hideTabs()

  // A week that is missing or isn't made of digits only falls back to the current one, or to 0
  // while that is unknown.
  const isNumber = /^\d+$/.test(week)
  const tournament = useTournament(eventId, isNumber ? count(week) : game.getCurrent() || 0)
  const { shown, current, trouble, isLive } = tournament
  const upgrade = useUpgradeOffer(frame)

  // ------------------------------------------------------------- what is shown

  const title = computed(() => {
    if (shown.playoffs > 0) return `Playoff Round ${shown.playoffs}`
    return shown.week ? `Week ${shown.week}` : 'Live Games'
  })

  // A team is marked as the own one only if there is a second lineup to tell it from.
  const teams = computed(() =>
    shown.teams.map((team, _, { length }) => ({
      ...team,
      isOwn: length > 1 && sameId(team.id, teamId),
      rows: teamRows(team, shown.golfers),
    })),
  )
  /** All golfers of the tournament. */
  const field = computed(() => leaderRows(shown.golfers))
  // Golfers of either lineup are left out here but stay in `field`, so their statistics can also
  // be found without a team.
  const leaders = computed(() =>
    field.value.filter(
      ({ golfer }) =>
        !shown.teams.some(({ lineup }) => lineup.some((one) => sameId(one.playerid, golfer.id))),
    ),
  )

  /** The notice if scoring of this tournament hasn't started. Its `text` is missing before the season. */
  const empty = computed(() => {
    // A failure gets this notice only for a period that is still ahead. With week 12 current, a
    // failure in week 13 gives the text and one in week 12 gives nothing. If no week is current,
    // the notice comes without a text.
    if (trouble.value !== 'failure' || (current.value && shown.week <= current.value)) return undefined
    const period = shown.playoffs > 0 ? `playoff round ${shown.playoffs}` : `week ${shown.week}`
    return { text: current.value ? `Scoring for ${period} hasn't started yet.` : undefined }
  })

  // ------------------------------------------------------------- golfers

  /**
   * Key of the tapped row, which is highlighted until the golfer's page opens. It isn't the golfer's id, since a
   * golfer can be in two lists.
   */
  const activated = ref<string>()
  // Golfer 7 has the key "1501-7" in the lineup of team 1501 and "7" in the list of the others.
  const keyOf = (golfer: Id, team?: Id) => (team ? `${team}-${golfer}` : String(golfer))
  const golferAddress = (id: Id) => `${address}/scores/player/${encodeURIComponent(id)}/news`

  function openGolfer(golfer: Id, team?: Id): void {
    activated.value = keyOf(golfer, team)
    openTapped(router, golferAddress(golfer), () => (activated.value = undefined))
  }

  const stats = useGolferStats({
    shown,
    find(golfer, team) {
      // The same golfer can have different points in the two places, because a lineup row may
      // count a replacement's points. The caller picks the place by passing a team or not.
      const rows = team ? teams.value.find(({ id }) => sameId(id, team))?.rows : field.value
      const row = rows?.find((row) => sameId(row.golfer.id, golfer))
      if (!row) return undefined
      const { headline, change } = row.golfer
      // The row is spread first so that the fields named after it win. `total` is thus the points
      // that the row shows.
      return { ...row, player: row.golfer, total: row.points, isLive: isLive.value, headline, change }
    },
    location: () => shown.event?.location,
    event: eventId,
  })

  // ------------------------------------------------------------- each time the screen is entered

  onScreen({
    entering: () => (activated.value = undefined),
    shown: track,
    leaving: stats.closeStats,
    left: () => (activated.value = undefined),
  })

  function track(): void {
    const { url, league = 'League' } = game.getDetails()
    const { week, playoffs, event } = shown
    // A playoff round takes precedence over the week. If both are 0, the title names no period.
    const period = playoffs > 0 ? ` for Playoff Round ${playoffs}` : week ? ` for Week #${week}` : ''
    if (!url) return
    useAnalyticsService().trackView({
      location: `${url}/schedule/${week ? `${week}/` : ''}${event?.id ?? ''}`,
      title: `${league} Schedule${period}`,
    })
  }

  async function doRefresh(): Promise<void> {
    // The view is reported after the refresh, so that it carries the week and event that have just
    // been loaded.
    await tournament.refresh()
    track()
  }

  return {
    title,
    back: `${address}/boxscore`,
    liveStatus: tournament.liveStatus,
    shown,
    trouble,
    isLive,
    empty,
    teams,
    field,
    leaders,
    activated,
    keyOf,
    golferAddress,
    openGolfer,
    doRefresh,
    offer: upgrade.offer,
    answerOffer: upgrade.answer,
    ...stats,
  }
}
