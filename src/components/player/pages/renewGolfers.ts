import { amount, sameId } from '@/app/readers'
import { fullname, salary } from '@/components/player/golferTexts'
import type { Player } from '@/components/player/playerRecord'
import { usePlayerService } from '@/components/player/PlayerService'

/**
 * Loads the golfers whom the member has picked anew, before they pay, and updates these records. Returns the reasons why
 * the lineup may cost more than before.
 */
export async function renewGolfers(picked: Player[]): Promise<string[]> {
  if (!picked.length) return []
  const ids = picked.map(({ id }) => id)
  const golfers = await usePlayerService().findBySelected(ids, 'certain')
  return picked.flatMap((golfer) => {
    const latest = golfers.find(({ id }) => sameId(id, golfer.id))
    const isDearer = amount(latest?.salary) > amount(golfer.salary)
    Object.assign(golfer, latest)
    return isDearer ? `"${fullname(golfer.name)}" now costs ${salary(golfer.salary)}.` : []
  })
}
