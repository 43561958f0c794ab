import { HOUR } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import { useGameService } from '@/components/game/GameService'

/** ms until it is worth looking whether sign-ups have opened or closed; `batteryFactor` as in a live loop. */
export function registrationWait(batteryFactor: number): number {
  const { diff } = useDateService()
  const game = useGameService()
  const { START_DATE, END_DATE, league } = game.getDetails().registration ?? {}
  const turns = game.isRegistration() ? [END_DATE, league?.END_DATE] : [START_DATE]
  const ahead = turns.map((date) => (date ? diff(date) : 0)).filter((wait) => wait > 0)
  return Math.min(4 * HOUR * batteryFactor, ...ahead)
}
