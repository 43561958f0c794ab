import { HOUR } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import { useGameService } from '@/components/game/GameService'

/**
 * ms until sign-ups or trading open or close next, 4 hours at most: the server may move the dates. `batteryFactor` is
 * that of `useLiveLoop`.
 */
export function registrationWait(batteryFactor: number): number {
  const { registration, trading, next } = useGameService().getDetails()
  const picks = { START_DATE: registration?.CHANGE_TEAM }
  const turn = useDateService().next([registration, registration?.league, picks, trading, next])
  // The end of a window names its last second, in which the window is still open.
  return Math.min(4 * HOUR * batteryFactor, turn ? turn + 1000 : Infinity)
}
