import { computed, ref } from 'vue'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { says } from '@/app/readers'
import { useLiveLoop } from '@/app/useLiveLoop'
import { useGameService } from '@/components/game/GameService'
import { openSeason } from '@/components/game/openSeason'
import { registrationWait } from '@/components/login/registrationWait'
import { usePlayerService } from '@/components/player/PlayerService'

const log = logger('RegistrationCtrl')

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

  async function findGolfers(): Promise<void> {
    if (!canChangeTeam.value || hasFoundGolfers) return
    try {
      hasFoundGolfers = (await usePlayerService().findAll()).length > 0
    } catch (reason) {
      log.warn('No golfers to pick:', reason)
    }
    hasGolfers.value = hasFoundGolfers
    if (!hasFoundGolfers) hasRead()
  }

  const isCanceled = ref(false)
  /** True once the game's calendar has loaded. Before that, no screen may say that sign-ups are closed. */
  const isKnown = computed(() => !!game.getDetails().url || isCanceled.value)

  async function loadCalendar(): Promise<void> {
    try {
      await game.load()
    } catch (reason) {
      isCanceled.value = says(String(reason), ['game canceled'])
      throw reason
    }
  }

  useLiveLoop({
    async pass() {
      if (!isKnown.value) await loadCalendar()
      readCalendar()
      await findGolfers()
    },
    wait: (_, batteryFactor) => (isKnown.value ? registrationWait(batteryFactor) : RETRY * batteryFactor),
  })
  listen('event:game', readCalendar)

  return {
    isKnown,
    isRegistration,
    hasPicks: computed(() => canChangeTeam.value && hasGolfers.value),
    readCalendar,
    findGolfers,
  }
}
