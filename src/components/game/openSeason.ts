import { list } from '@/app/readers'
import { useGameService } from './GameService'

/** The season that is open for registration, by its year; false while none is. */
export function openSeason(): string | number | false {
  const game = useGameService()
  if (!game.isRegistration()) return false
  const { registration } = game.getDetails()
  const end = Array.isArray(registration) ? undefined : list(registration)[0]?.END_DATE
  return end ? end.slice(0, 4) : new Date().getFullYear()
}
