import { defineStore } from 'pinia'
import { computed, reactive, ref } from 'vue'
import { askBeforeUnload } from '@/app/askBeforeUnload'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { flag, sameId } from '@/app/readers'
import { useLoginService, type Member } from '@/components/login/LoginService'
import type { Basket } from '@/components/payment/offers/useBasket'
import type { Player } from '@/components/player/playerRecord'
import type { Residence } from './residence'

const log = logger('RegistrationFormService')

/** One of the six places in the new team's lineup. The ids are "B1" to "B6". */
type FormSlot = {
  id: string
  player?: Player
}

/** The account of the person who signs up. */
interface Account {
  fullname?: string
  firstname?: string
  lastname?: string
  email?: string
  password?: string
  passhintquestion?: string
  passhintanswer?: string
  address?: string
  city?: string
  state?: string
  postalcode?: string
  country?: string
  homephone?: string
}

/** Everything that was typed during a sign-up. It contains a password, so never save or log it. */
export interface RegistrationForm extends Account {
  /** True if the person wants marketing mail. */
  optin?: boolean
  teamname?: string
  roster?: FormSlot[]
  /** How far the member had scrolled the list of golfers, in px. The list opens there again. */
  scrolled?: number
  /** The package, add-ons and trades that the person has chosen. */
  basket?: Basket
}

/** The form that all steps of a sign-up fill in together. */
export const useRegistrationFormService = defineStore('RegistrationFormService', () => {
  const login = useLoginService()
  const form = reactive<RegistrationForm>({})

  const getDetails = () => form

  function drop(names: string[]): void {
    for (const name of names) delete form[name as keyof RegistrationForm]
  }

  /** Empties the form. Always keep the same object, because the screens refer to it. */
  function reset(): RegistrationForm {
    drop(Object.keys(form))
    accepted.value = undefined
    hasAskedForSecrets = false
    return form
  }
  listen('event:logout', reset)

  /** Copies the member's data into the fields of the form that are still empty. */
  function autofill(member: Member | undefined): void {
    if (!member) return
    // Another person has signed in. Keep the new team, but remove the former person's account data.
    if (form.email && !sameId(form.email.toLowerCase(), member.email?.toLowerCase()))
      drop(Object.keys(form).filter((name) => !ofTeam.includes(name)))
    const { firstname, lastname, email, password, hint, answer, messages } = member
    fillEmpty({ firstname, lastname, email, password, passhintquestion: hint, passhintanswer: answer })
    if (form.firstname && form.lastname) form.fullname = `${form.firstname} ${form.lastname}`
    if (messages && 'qor' in messages) form.optin ??= flag(messages.qor)
    takeAddress(member.address)
  }

  /** The e-mail address and password that the server has accepted for a new account. */
  const accepted = ref<string>()
  const credentials = () => JSON.stringify([form.email, form.password])

  function acceptAccount(): 'new' {
    accepted.value = credentials()
    return 'new'
  }

  /**
   * The e-mail address belongs to an existing account. Use that account's security question and answer, not the typed
   * ones.
   */
  function takeAccount(member: Member): 'member' {
    if (member.answer) drop(['passhintquestion', 'passhintanswer'])
    autofill(member)
    return 'member'
  }

  /**
   * If no street was typed, takes the complete address from the account, even if a zip code was typed: it must match
   * the street.
   */
  function takeAddress({ homephone, ...address }: NonNullable<Member['address']> = {}): void {
    if (form.address) fillEmpty(address)
    else Object.assign(form, filled(address))
    fillEmpty({ homephone: homephone?.replace(/^\s*\+1[^\d(]*/, '').trim() })
  }

  let lookedUp: Account = {}

  /**
   * Fills in the city and state that were found by zip code or by the device's position. Removes those found before.
   */
  function fillCityAndState({ city, state }: Residence): void {
    const isElsewhere = !!state && state !== form.state
    drop((['city', 'state'] as const).filter((name) => isElsewhere || form[name] === lookedUp[name]))
    lookedUp = { city, state } as Account
    fillEmpty(lookedUp)
  }

  function fillEmpty(known: Account): void {
    const isUnset = (name: string) => form[name as keyof Account] === undefined
    Object.assign(form, Object.fromEntries(Object.entries(filled(known)).filter(([name]) => isUnset(name))))
  }

  let hasAskedForSecrets = false

  /**
   * Prepares the form for a member who adds a team. The order must contain their password and security answer, which
   * aren't saved on the device. So asks the server for them once.
   */
  async function init(): Promise<RegistrationForm> {
    // The order saves the address, too. An old one would replace what the member has entered on another device.
    if (login.isLoggedIn()) await login.renew().catch((reason) => log.warn('Member not renewed:', reason))
    const member = login.getMember()
    autofill(member)
    const isComplete = form.password && form.passhintquestion && form.passhintanswer
    if (!member || hasAskedForSecrets || isComplete) return form
    hasAskedForSecrets = true
    try {
      const { password, hint, answer } = (await login.getAuth()) as Member
      if (sameId(login.getMember()?.id, member.id)) autofill({ ...member, password, hint, answer })
    } catch (reason) {
      hasAskedForSecrets = false
      log.warn('Account not completed:', reason)
    }
    return form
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
  const isStarted = computed(() => Object.values(form).some(Boolean))
  const hasTeam = computed(() => !!form.teamname || hasPickedGolfers.value)

  askBeforeUnload(() => (login.isLoggedIn() ? hasTeam.value : isStarted.value))
  listen('member:signOut', (steps) => {
    if (hasTeam.value) steps.push('cancel your team registration')
  })

  return {
    getDetails,
    reset,
    autofill,
    init,
    fillCityAndState,
    setPlayer,
    acceptAccount,
    takeAccount,
    /** True if the server has accepted this e-mail address and password for a new account. */
    isAccepted: computed(() => !!form.email && accepted.value === credentials()),
    /** True if the visitor or member has filled in any field. */
    isStarted,
    hasPickedGolfers,
    /** True if the new team has a name or golfers. */
    hasTeam,
  }
})

/** The fields of the sign-up form that are about the team. All others are about the account. */
const ofTeam = ['teamname', 'roster', 'basket'] satisfies (keyof RegistrationForm)[] as string[]

const filled = (record: object) => Object.fromEntries(Object.entries(record).filter(([, value]) => value))
