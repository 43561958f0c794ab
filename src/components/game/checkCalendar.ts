import { $flash } from '@/components/flash'
import { useGameService } from './GameService'

export const CANNOT_CHECK = "Can't check now whether trading is open."

/** If the calendar can't be loaded, tells the member why they can't change their lineup. */
export async function checkCalendar(isInView: () => boolean): Promise<void> {
  const game = useGameService()
  if (game.isKnown()) return
  await game.load().catch(() => isInView() && $flash.untilOnline(CANNOT_CHECK))
}
