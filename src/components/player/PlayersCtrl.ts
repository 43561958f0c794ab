import { useDateService } from '@/app/clock/DateService'
import { useGameService } from '@/components/game/GameService'

/** The list of all golfers. Before the season it is empty. */
export function PlayersCtrl() {
  /** When the list will be available: " in 10 minutes", " Sun at 10 AM". Empty when that isn't known. */
  function whenAvailable(): string {
    const start = useGameService().isChangeTeam()
    return typeof start === 'string' ? useDateService().format(start) : ''
  }
  return { whenAvailable }
}
