import { onScreen } from '@/app/screen'
import { useGameService } from '@/components/game/GameService'
import { usePlayerService } from '@/components/player/PlayerService'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import type { GolferChoice } from './golferChoice'
import { useGolferPages } from './useGolferPages'
import { useGolferTaps } from './useGolferTaps'

/** The golfers of the game, to be looked at or to choose from. */
export function useGolferList(choice?: GolferChoice) {
  const pages = useGolferPages({ hasLocks: !!choice })

  onScreen({
    entering() {
      if (!pages.golfers.value.length || usePlayerService().hasExpired()) void pages.load()
    },
    shown: track,
  })

  function track(): void {
    const { url, name } = useGameService().getDetails()
    const location = `${url}${choice ? `${choice.trackPath}${choice.slot}/` : '/player/'}`
    if (url) useAnalyticsService().trackView({ location, title: `${name} Golfers` })
  }

  async function doRefresh(): Promise<void> {
    await pages.load(true)
    if (pages.status.value === 'ready') track()
  }

  return { pages, doRefresh, ...useGolferTaps(choice) }
}
