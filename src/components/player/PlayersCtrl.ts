import { useDateService } from '@/app/clock/DateService'
import { useGameService } from '@/components/game/GameService'

/** The controller of the list of all golfers. The list is empty before the season. */
export function PlayersCtrl() {
  /** When the list will be available, for example " in 10 minutes" or " Sun at 10 AM". Empty if that isn't known. */
  function whenAvailable(): string {
    const start = useGameService().isChangeTeam()
    return typeof start === 'string' ? useDateService().format(start) : ''
  }
  return { whenAvailable }
}
