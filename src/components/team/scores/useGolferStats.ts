import { computed, ref } from 'vue'
import type { Marked } from '@/app/markChanged'
import { useGameService } from '@/components/game/GameService'
import type { ScoredGolfer } from '@/components/live/scoredGolfer'
import { fullname, golferFacts } from '@/components/player/golferTexts'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'

type Id = number | string

/** A golfer in a lineup or in a tournament's list. */
interface Entry extends Marked {
  player?: ScoredGolfer
  total?: number
  isLive?: boolean
  headline?: string
  /** True if Benchsafe covers the golfer. */
  isCovered?: boolean
}

interface Screen {
  shown: { week: number; playoffs: number }
  /**
   * Finds the golfer's record on the screen. The window with their statistics reads it, so it shows later changes,
   * too.
   */
  find(golfer: Id, team?: Id): Entry | undefined
  /** The name of the golfer's tournament; empty if several are played. */
  location(): string | undefined
  /** The tournament's id, for the address of the page view. */
  event?: Id
}

/** Controls the window with a golfer's statistics. */
export function useGolferStats({ shown, find, location, event }: Screen) {
  const opened = ref<{ golfer: Id; team?: Id }>()
  const peeked = computed(() => opened.value && find(opened.value.golfer, opened.value.team))
  const period = computed(() => {
    if (shown.playoffs > 0) return `Round ${shown.playoffs}`
    return shown.week ? `Week ${shown.week}` : ''
  })
  const subtitle = computed(() => {
    const golfer = peeked.value?.player
    return location() || (golfer && golferFacts(golfer)) || `${period.value} Stats`.trim()
  })

  function showStatsDetails(golfer: Id, team?: Id): void {
    opened.value = { golfer, team }
    const { url } = useGameService().getDetails()
    const { player } = peeked.value ?? {}
    if (!url || !player || !shown.week) return
    const title = `${fullname(player.name)} ${shown.playoffs > 0 ? 'Playoff ' : ''}${period.value}`
    const place = [url, 'player', player.id, shown.week, event].filter((part) => part !== undefined)
    useAnalyticsService().trackView({ location: place.join('/'), title })
  }

  return { peeked, period, subtitle, showStatsDetails, closeStats: () => void (opened.value = undefined) }
}
