import { onScreen } from '@/app/screen'
import { useGameService } from '@/components/game/GameService'
import { hideTabs } from '@/components/layout/useTabs'
import { usePlayerService } from '@/components/player/PlayerService'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { listPath, type GolferChoice } from './golferChoice'
import { useGolferPages } from './useGolferPages'
import { useGolferSearch } from './useGolferSearch'
import { useGolferTaps } from './useGolferTaps'

/** Loads the list of all golfers. If `choice` is given, the member can pick one. */
export function useGolferList(choice?: GolferChoice) {
  const pages = useGolferPages({ hasLocks: !!choice })
  hideTabs()

  onScreen({
    entering() {
      // For an empty place, the list opens where the member had scrolled the previous one. Load it again, so that it
      // is long enough for that.
      const opensScrolled = !!choice?.scrolled && !choice.selected
      const isDue = !pages.golfers.value.length || usePlayerService().hasExpired()
      if (isDue || opensScrolled) void pages.load()
    },
    shown: track,
  })

  function track(): void {
    const { url, name } = useGameService().getDetails()
    if (!url) return
    useAnalyticsService().trackView({ location: `${url}${listPath(choice)}`, title: `${name} Golfers` })
  }

  async function doRefresh(): Promise<void> {
    await Promise.all([pages.load(true), choice?.refresh?.()])
    if (pages.status.value === 'ready') track()
  }

  return { pages, doRefresh, ...useGolferTaps(choice), ...useGolferSearch() }
}
