import { defineStore } from 'pinia'
import { computed, reactive, ref } from 'vue'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { flag, sameId } from '@/app/readers'
import { useLoginService, type Member } from '@/components/login/LoginService'
import type { Basket } from '@/components/payment/offers/useBasket'
import type { Player } from '@/components/player/playerRecord'
import type { Residence } from './residence'

const log = logger('RegistrationFormService')

/** A place in the new team's lineup, "B1" to "B6". */
type FormSlot = {
  id: string
  player?: Player
}

/** Who signs up. */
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

/**
 * All that a sign-up has gathered. It lives in memory alone, for a password is in it: it is never stored and never
 * logged.
 */
export interface RegistrationForm extends Account {
  /** Wants marketing messages. */
  optin?: boolean
  teamname?: string
  roster?: FormSlot[]
  /** See `GolferChoice`. */
  scrolled?: number
  /** The package, and what goes with it. */
  basket?: Basket
}

/** The one form behind all steps of a sign-up, there for as long as the app runs. */
export const useRegistrationFormService = defineStore('RegistrationFormService', () => {
  const login = useLoginService()
  const form = reactive<RegistrationForm>({})

  const getDetails = () => form

  function drop(names: string[]): void {
    for (const name of names) delete form[name as keyof RegistrationForm]
  }

  /** Screens hold on to the record: it is emptied, not replaced. */
  function reset(): RegistrationForm {
    drop(Object.keys(form))
    accepted.value = undefined
    isAsked = false
    return form
  }
  listen('event:logout', reset)

  /** Takes over what is known of a member, where nothing else has been typed. */
  function autofill(member: Member | undefined): void {
    if (!member) return
    // Somebody else has signed in: the team is the new member's, but not what the visitor told of himself.
    if (form.email && !sameId(form.email.toLowerCase(), member.email?.toLowerCase()))
      drop(Object.keys(form).filter((name) => !ofTeam.includes(name)))
    const { firstname, lastname, email, password, hint, answer, messages } = member
    fill({ firstname, lastname, email, password, passhintquestion: hint, passhintanswer: answer })
    if (form.firstname && form.lastname) form.fullname = `${form.firstname} ${form.lastname}`
    if (messages && 'qor' in messages) form.optin ??= flag(messages.qor)
    takeAddress(member.address)
  }

  /** E-mail address and password for which the server knows no account yet. */
  const accepted = ref<string>()
  const credentials = () => JSON.stringify([form.email, form.password])

  function acceptAccount(): 'new' {
    accepted.value = credentials()
    return 'new'
  }

  /** The account that these belong to: its question and answer hold, whatever has been typed. */
  function takeAccount(member: Member): 'member' {
    if (member.answer) drop(['passhintquestion', 'passhintanswer'])
    autofill(member)
    return 'member'
  }

  /** An address is one thing: a typed zip code doesn't go with the street on file. */
  function takeAddress({ homephone, ...address }: NonNullable<Member['address']> = {}): void {
    if (form.address) fill(address)
    else Object.assign(form, filled(address))
    fill({ homephone: homephone?.replace(/^\s*\+1[^\d(]*/, '').trim() })
  }

  let found: Account = {}

  /** City and state that a zip code was found in. Those of a former code go with it. */
  function locate({ city, state }: Residence): void {
    drop((['city', 'state'] as const).filter((name) => form[name] === found[name]))
    found = { city, state } as Account
    fill(found)
  }

  function fill(known: Account): void {
    const isUnset = (name: string) => form[name as keyof Account] === undefined
    Object.assign(form, Object.fromEntries(Object.entries(filled(known)).filter(([name]) => isUnset(name))))
  }

  let isAsked = false

  /** The secrets of a member who adds a team: they are in no record, and a sign-up sends them. */
  async function init(): Promise<RegistrationForm> {
    const member = login.getMember()
    autofill(member)
    const isComplete = form.password && form.passhintquestion && form.passhintanswer
    if (!member || isAsked || isComplete) return form
    isAsked = true
    try {
      const { password, hint, answer } = (await login.getAuth()) as Member
      if (sameId(login.getMember()?.id, member.id)) autofill({ ...member, password, hint, answer })
    } catch (reason) {
      isAsked = false
      log.warn('Account not completed:', reason)
    }
    return form
  }

  /** Puts a golfer in a place, named by its own id or that of the golfer there. False without such a place. */
  function setPlayer(id: string | number, player: Player): boolean {
    const slot = form.roster?.find((slot) => sameId(slot.id, id) || sameId(slot.player?.id, id))
    if (slot) slot.player = player
    return !!slot
  }

  const hasPickedGolfers = computed(() => !!form.roster?.some(({ player }) => player))

  return {
    getDetails,
    reset,
    autofill,
    init,
    locate,
    setPlayer,
    acceptAccount,
    takeAccount,
    /** The account that the form describes can be opened. */
    isAccepted: computed(() => !!form.email && accepted.value === credentials()),
    /** Something would be lost. */
    isStarted: computed(() => Object.values(form).some(Boolean)),
    hasPickedGolfers,
    /** A member has begun with the team. */
    hasTeam: computed(() => !!form.teamname || hasPickedGolfers.value),
  }
})

/** All else is about the account. */
const ofTeam = ['teamname', 'roster', 'basket'] satisfies (keyof RegistrationForm)[] as string[]

const filled = (record: object) => Object.fromEntries(Object.entries(record).filter(([, value]) => value))
