import { ref } from 'vue'
import { useRouter } from 'vue-router'
import { logger } from '@/app/logger'
import { onScreen } from '@/app/screen'
import { $flash } from '@/components/flash'
import { fullname } from '@/components/player/golferTexts'
import type { Player } from '@/components/player/playerRecord'
import { pageOf, type GolferChoice } from './golferChoice'

const log = logger('GolferChoice')

/** Handles taps on golfers: opens their page, or picks them for a place in the lineup. */
export function useGolferTaps(choice?: GolferChoice, isFound = false) {
  const router = useRouter()
  /** Id of the tapped golfer. Their row is highlighted until their page opens or they are picked. */
  const activated = ref<Player['id']>()
  /** Id of a golfer who couldn't be picked. */
  const refused = ref<Player['id']>()
  const rest = () => void (activated.value = undefined)
  onScreen({ entering: rest, left: rest })

  async function go(path: string): Promise<void> {
    // The search window has its own closing animation, so open the screen below it without one.
    const failure = await router.push({ path, state: { still: isFound } })
    // The member was asked whether to leave this screen, and chose to stay.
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
