import { defineStore } from 'pinia'
import { computed, reactive, ref } from 'vue'
import { askBeforeUnload } from '@/app/askBeforeUnload'
import { listen } from '@/app/events'
import { sameId } from '@/app/readers'
import type { Basket } from '@/components/payment/offers/useBasket'
import type { Player } from '@/components/player/playerRecord'
import type { Residence } from './residence'

/** One of the six places in the new team's lineup. The ids are "B1" to "B6". */
type FormSlot = {
  id: string
  player?: Player
}

/** The new team. */
interface TeamForm {
  teamname?: string
  roster?: FormSlot[]
  /** How far the member had scrolled the list of golfers, in px. The list opens there again. */
  scrolled?: number
  /** The package, add-ons and trades that the person has chosen. */
  basket?: Basket
}

/**
 * Everything that was typed during a sign-up. Only visitors type an account; the data of signed-in members stays in
 * their record. The form contains a password, so never save or log it.
 */
export interface RegistrationForm extends TeamForm {
  fullname?: string
  email?: string
  password?: string
  passhintquestion?: string
  passhintanswer?: string
  address?: string
  city?: string
  state?: string
  postalcode?: string
  country?: string
  /** True if the person wants marketing mail. */
  optin?: boolean
}

const ofTeam = ['teamname', 'roster', 'scrolled', 'basket'] satisfies (keyof TeamForm)[] as string[]

/** The form that all steps of a sign-up fill in together. */
export const useRegistrationFormService = defineStore('RegistrationFormService', () => {
  /** Empty this object instead of replacing it: the screens hold a reference to it. */
  const form = reactive<RegistrationForm>({})

  function drop(names: string[]): void {
    for (const name of names) delete form[name as keyof RegistrationForm]
  }

  function reset(): void {
    drop(Object.keys(form))
    accepted.value = undefined
  }
  listen('event:logout', reset)
  // The visitor has an account now, and may have picked a team already.
  listen('event:login', () => drop(Object.keys(form).filter((name) => !ofTeam.includes(name))))

  /** The e-mail address and password that the server has accepted for a new account. */
  const accepted = ref<string>()
  const credentials = () => JSON.stringify([form.email, form.password])
  const acceptAccount = () => void (accepted.value = credentials())

  let lookedUp: Residence = {}

  /**
   * Fills in the city and state that were found by zip code or by the device's position, if they are empty. Removes those
   * found before.
   */
  function fillCityAndState({ city, state }: Residence): void {
    const isElsewhere = !!state && state !== form.state
    drop((['city', 'state'] as const).filter((name) => isElsewhere || form[name] === lookedUp[name]))
    lookedUp = { city, state }
    if (city) form.city ??= String(city)
    if (state) form.state ??= String(state)
  }

  /**
   * Puts a golfer into a place of the lineup. `id` is the place's id ("B1") or the id of the golfer who is there now.
   * Returns false if there is no such place.
   */
  function setPlayer(id: string | number, player: Player): boolean {
    const slot = form.roster?.find((slot) => sameId(slot.id, id) || sameId(slot.player?.id, id))
    if (slot) slot.player = player
    return !!slot
  }

  const hasPickedGolfers = computed(() => !!form.roster?.some(({ player }) => player))
  /** True if the visitor or member has typed anything or picked a golfer. */
  const isStarted = computed(
    () => hasPickedGolfers.value || Object.values(form).some((value) => value && typeof value === 'string'),
  )

  askBeforeUnload(() => isStarted.value)
  listen('member:signOut', (steps) => {
    if (isStarted.value) steps.push('cancel your team registration')
  })

  return {
    getDetails: () => form,
    reset,
    fillCityAndState,
    setPlayer,
    acceptAccount,
    /** True if the server has accepted this e-mail address and password for a new account. */
    isAccepted: computed(() => !!form.email && accepted.value === credentials()),
    isStarted,
    hasPickedGolfers,
  }
})
