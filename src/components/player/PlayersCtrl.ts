import { useDateService } from '@/app/clock/DateService'
import { useGameService } from '@/components/game/GameService'

/** Golfers to look at. Before the season there are none yet. */
export function PlayersCtrl() {
  /** " in 10 minutes", " Sun at 10 AM"; nothing where that isn't known. */
  function whenAvailable(): string {
    const start = useGameService().isChangeTeam()
    return typeof start === 'string' ? useDateService().format(start) : ''
  }
  return { whenAvailable }
}
