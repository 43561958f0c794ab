import { useGameService } from '@/components/game/GameService'
import { useDateService } from '@/components/settings/DateService'

/** Golfers to look at. Before the season there are none yet. */
export function PlayersCtrl() {
  /** " in 10 minutes", " Sun at 10 AM"; nothing where that isn't known. */
  function whenAvailable(): string {
    const start = useGameService().isChangeTeam()
    return typeof start === 'string' ? useDateService().format(start) : ''
  }
  return { whenAvailable }
}
