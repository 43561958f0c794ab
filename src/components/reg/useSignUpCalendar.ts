import { computed, ref } from 'vue'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { useLiveLoop } from '@/app/useLiveLoop'
import { useGameService } from '@/components/game/GameService'
import { openSeason } from '@/components/game/openSeason'
import { registrationWait } from '@/components/login/registrationWait'
import { usePlayerService } from '@/components/player/PlayerService'

const log = logger('RegistrationCtrl')

/** How soon to look for golfers again, in ms. */
const RETRY = 10_000

/**
 * Tells whether people can sign up and pick golfers at the moment. Calls `hasRead` after each check, so that the
 * sign-up can leave steps that are no longer possible.
 */
export function useSignUpCalendar(hasRead: () => void) {
  const game = useGameService()
  const isRegistration = ref(openSeason())
  const canChangeTeam = ref(game.isChangeTeam() === true)
  /** False if the server has no golfers yet, as before a season. */
  const hasGolfers = ref(true)
  let hasFoundGolfers = false

  function readCalendar(): void {
    isRegistration.value = openSeason()
    canChangeTeam.value = game.isChangeTeam() === true
    hasRead()
  }

  /** Returns false if the golfers can't be loaded now. Then nobody knows whether there are any. */
  async function findGolfers(): Promise<boolean> {
    if (!canChangeTeam.value || hasFoundGolfers) return true
    try {
      hasFoundGolfers = (await usePlayerService().findAll()).length > 0
    } catch (reason) {
      log.warn('No golfers to pick:', reason)
      return false
    }
    hasGolfers.value = hasFoundGolfers
    if (!hasFoundGolfers) hasRead()
    return true
  }

  const { run } = useLiveLoop({
    pass() {
      readCalendar()
      return findGolfers()
    },
    wait: (hasAnswer, batteryFactor) => (hasAnswer ? registrationWait(batteryFactor) : RETRY * batteryFactor),
  })
  listen('event:game', () => void run())

  return {
    isRegistration,
    hasPicks: computed(() => canChangeTeam.value && hasGolfers.value),
    readCalendar,
    findGolfers,
  }
}
