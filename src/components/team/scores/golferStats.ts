import { computed, ref } from 'vue'
import { sameId } from '@/app/readers'
import { useGameService } from '@/components/game/GameService'
import { fullname, golferFacts } from '@/components/player/filters'
import type { Player } from '@/components/player/playerRecord'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import type { useScores } from './useScores'

type Id = number | string

/**
 * The golfer whose numbers show on top of the matchup. He is found anew when the matchup comes anew. Nothing on the
 * screen opens them by now: a tap leads to the golfer's page.
 */
export function useGolferStats({ shown, schedule }: ReturnType<typeof useScores>) {
  const opened = ref<{ team: Id; golfer: Id }>()

  const peeked = computed(() => {
    const team = shown.teams.find(({ id }) => sameId(id, opened.value?.team))
    return team?.roster?.find(({ player }) => sameId(player?.id, opened.value?.golfer))
  })
  const period = computed(() => (shown.playoffs > 0 ? `Round ${shown.playoffs}` : `Week ${shown.week}`))
  const subtitle = computed(() => {
    const [game, other] = schedule.games.value
    const golfer = peeked.value?.player
    return (!other && game?.location) || (golfer && golferFacts(golfer)) || `${period.value} Stats`
  })

  function showStatsDetails(team: Id, golfer: Player): void {
    opened.value = { team, golfer: golfer.id }
    const { url } = useGameService().getDetails()
    const title = `${fullname(golfer.name)} ${shown.playoffs > 0 ? 'Playoff ' : ''}${period.value}`
    if (url) useAnalyticsService().trackView({ location: `${url}/player/${golfer.id}/${shown.week}`, title })
  }

  return { peeked, period, subtitle, showStatsDetails, closeStats: () => void (opened.value = undefined) }
}
