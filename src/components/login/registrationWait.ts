import { useGameService } from '@/components/game/GameService'
import { useDateService } from '@/components/settings/DateService'
import { HOUR } from '@/components/settings/calendar'

/** ms until it is worth looking whether sign-ups have opened or closed; `calm` as in a live loop. */
export function registrationWait(calm: number): number {
  const { diff } = useDateService()
  const game = useGameService()
  const { START_DATE, END_DATE, league } = game.getDetails().registration ?? {}
  const turns = game.isRegistration() ? [END_DATE, league?.END_DATE] : [START_DATE]
  const ahead = turns.map((date) => (date ? diff(date) : 0)).filter((wait) => wait > 0)
  return Math.min(4 * HOUR * calm, ...ahead)
}
