import { useDateService } from '@/app/clock/DateService'
import { list } from '@/app/readers'
import { useGameService } from './GameService'

/** The year of the season that is open for sign-up, or false. */
export function openSeason(): string | number | false {
  const game = useGameService()
  if (!game.isRegistration()) return false
  const { registration } = game.getDetails()
  const end = Array.isArray(registration) ? undefined : list(registration)[0]?.END_DATE
  return end ? end.slice(0, 4) : useDateService().now().getFullYear()
}
