import { defineStore } from 'pinia'
import { ref } from 'vue'
import { broadcast } from '@/app/events'
import type { Params } from '@/app/HttpService'
import { logger } from '@/app/logger'
import { amount, isRecord, sameId } from '@/app/readers'
import { exchange, ServiceError } from '@/app/request'
import { useGameService } from '@/components/game/GameService'
import { useLocationService } from '@/components/general/LocationService'
import { isRadaDuzedi } from '@/components/login/access'
import { useLoaderService } from '@/components/layout/LoaderService'
import { useLoginService, type Member, type Team } from '@/components/login/LoginService'
import { typedCard } from '@/components/payment/cardDesk'
import { useCheckoutService } from '@/components/payment/CheckoutService'
import { usePaymentService } from '@/components/payment/PaymentService'
import type { CheckoutRequest, Recorded, Sale } from '@/components/payment/types'
import { useSettingsService } from '@/components/settings/SettingsService'
import { accountFields } from './accountFields'
import type { RegistrationForm } from './RegistrationFormService'
import { isBarred, type Residence } from './residence'

const log = logger('RegistrationService')

/** Signing up a new team: who may, and with what. */
export const useRegistrationService = defineStore('RegistrationService', () => {
  const settings = useSettingsService()
  const login = useLoginService()
  const payment = usePaymentService()
  const terms = () => useGameService().getDetails().registration ?? {}
  let highStakes: boolean | undefined

  /** Is Rada Duzedi on offer, or does the member play it? Worked out once; with `force` again. */
  function isHighStakes(force = false): boolean {
    if (force) highStakes = undefined
    highStakes ??= login.getMember()?.teams?.some(isRadaDuzedi) || sellsHighStakes()
    return highStakes ?? false
  }

  /** Nothing while neither the game nor the store has told what they sell. */
  function sellsHighStakes(): boolean | undefined {
    const { packages } = terms()
    const products = payment.getProducts()
    if (packages?.length) {
      const skus = packages.filter(isRadaDuzedi).map(({ id }) => `R${id}`)
      return products.some(({ id }) => skus.includes(id))
    }
    if (!payment.isAvailable() || !products.length) return undefined
    return products.some(({ name }) => /\bRada Duzedi\b/i.test(name))
  }

  /** May somebody from there not buy this package, or, without one, not play at all? */
  const isBlocked = (pack?: { code?: string } | false, place?: Residence | false): boolean =>
    !!place && isBarred(terms(), place, pack || undefined)

  /** Rejects with the reason when the member may not buy this entry package. */
  async function canPurchase(sku: string, address: Residence | undefined = login.getMember()?.address) {
    const product = payment.getProducts().find(({ id }) => id.toLowerCase() === sku.toLowerCase())
    if (!product) throw new Error('Product not found.')
    const { packages = [] } = terms()
    if (!packages.length) throw new Error('No registration packages available.')
    const pack = packages.find(({ id }) => `R${id}` === product.id)
    if (!pack) throw new Error(`Cannot locate package #${product.id}`)
    if (!pack.code || !amount(pack.price)) return
    const place = await whereabouts()
    if (isBlocked(pack, place) || isBlocked(pack, address)) {
      throw new Error(`Cannot purchase: ${product.name}`)
    }
  }

  /** The place where the device is, where the app may ask. */
  async function whereabouts(): Promise<Residence | undefined> {
    if (settings.geocode === false) return undefined
    const found = await useLocationService()
      .checkLocation()
      .catch(() => undefined)
    return (found && found.location) || undefined
  }

  /**
   * Is there an account for this e-mail address and password? Its member is signed in then. Nothing is known of
   * a new one; a wrong password is an error.
   */
  async function check(
    { email, password }: { email?: string; password?: string },
    signal?: AbortSignal,
  ): Promise<Member | undefined> {
    if (!password) throw new Error('No password provided.')
    const { member } = await exchange({
      action: 'POST',
      url: `${settings.sslUrl}/javascript/checkauth.cgi`,
      data: { source: settings.source, email, password },
      nothing: ['no data'],
      signal,
    })
    if (!isRecord(member) || !member.id) return undefined
    const { auth, ...account } = member
    if (!sameId(login.getMember()?.id, member.id)) {
      login.updateMember({ ...account, token: auth ?? account.token }, true)
      await login.reload().catch((reason) => log.warn('Member not loaded:', reason))
    }
    return account as unknown as Member
  }

  // ------------------------------------------------------------- the new team

  /** What went wrong after the team was there: it stands all the same. */
  const problems = ref<string[]>([])

  /** Pays for the package and signs the team up, once, however often it is tapped. Gives the new team's sale. */
  function register(form: RegistrationForm, order: Pick<CheckoutRequest, 'choice' | 'store' | 'direct'>) {
    const details = accountFields(form)
    // Most pay for themselves.
    typedCard.name ||= form.fullname ?? ''
    return useCheckoutService().pay({
      ...order,
      kind: 'team',
      details,
      deliver: (reply) => settle(form, reply),
    })
  }

  async function settle({ roster = [] }: RegistrationForm, { team, sale }: Recorded): Promise<Sale> {
    problems.value = []
    if (!isRecord(team) || !team.id) return sale
    const id = team.id as Team['id']
    login.setTeam(id)
    const places = roster.filter(({ player }) => player).map(({ id, player }) => [id, player!.id])
    const saved = places.length ? await saveLineup(id, sale, Object.fromEntries(places)) : {}
    return { ...sale, ...saved, teamid: String(id) }
  }

  /** The same lineup may arrive twice, so an answer that was lost is asked for once more. */
  async function saveLineup(
    team: Team['id'],
    sale: Sale,
    places: Params,
    isRepeat = false,
  ): Promise<Partial<Sale>> {
    useLoaderService().update('Saving…')
    try {
      const reply = await exchange({
        action: 'POST',
        url: `${settings.sslUrl}/scripts/finished.cgi`,
        data: {
          game: useGameService().getDetails().id,
          team,
          saleid: sale.id,
          action: 'validate',
          type: 'register',
          redirect: 'no',
          transaction: sale.transaction,
          ...places,
        },
        unreachable: 'Roster not saved.',
      })
      if (isRecord(reply.member)) login.updateMember(reply.member)
      broadcast('event:updateRoster')
      return isRecord(reply.sale) ? reply.sale : {}
    } catch (reason) {
      const isLost = reason instanceof ServiceError && !reason.refused
      if (isLost && !isRepeat) return saveLineup(team, sale, places, true)
      log.warn('Lineup not saved:', reason)
      problems.value = [reason instanceof Error ? reason.message : 'Roster not saved.']
      return {}
    }
  }

  return {
    isHighStakes,
    isBlocked,
    canPurchase,
    whereabouts,
    check,
    register,
    getErrors: () => problems.value,
    clearErrors: () => void (problems.value = []),
  }
})
