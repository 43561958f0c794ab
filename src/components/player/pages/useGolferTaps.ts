import { ref } from 'vue'
import { useRouter } from 'vue-router'
import { logger } from '@/app/logger'
import { onScreen } from '@/app/screen'
import { $flash } from '@/components/flash'
import { fullname } from '@/components/player/golferTexts'
import type { Player } from '@/components/player/playerRecord'
import { pageOf, type GolferChoice } from './golferChoice'

const log = logger('GolferChoice')

/** What taps on golfers do: their pages open, or they take the place that is to be filled. */
export function useGolferTaps(choice?: GolferChoice, isFound = false) {
  const router = useRouter()
  /** Tapped, until what it leads to is there. */
  const activated = ref<Player['id']>()
  /** He couldn't come. */
  const refused = ref<Player['id']>()
  const rest = () => void (activated.value = undefined)
  onScreen({ entering: rest, left: rest })

  async function go(path: string): Promise<void> {
    // Under the search window the next screen is there at once: only the window moves.
    const failure = await router.push({ path, state: { still: isFound } })
    // The member was asked, and stays.
    if (failure) rest()
  }

  async function open(golfer: Player): Promise<void> {
    activated.value = golfer.id
    await go(pageOf(golfer, choice, isFound))
  }

  async function pick(golfer: Player): Promise<void> {
    if (!choice || activated.value === golfer.id) return
    activated.value = golfer.id
    try {
      const address = await choice.pick(golfer)
      if (address) await go(address)
      else rest()
    } catch (reason) {
      log.warn(`Cannot pick up "${choice.slot}": ${golfer.name} (#${golfer.id})`, reason)
      rest()
      refused.value = golfer.id
      $flash.error(`Cannot trade for ${fullname(golfer.name)}`)
    }
  }

  return { activated, refused, open, pick }
}
