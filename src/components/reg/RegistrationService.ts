import { defineStore } from 'pinia'
import { logger } from '@/app/logger'
import { amount, isRecord, sameId } from '@/app/readers'
import { exchange } from '@/app/request'
import type { PackageRecord } from '@/components/game/gameRecord'
import { useGameService } from '@/components/game/GameService'
import { useLocationService } from '@/components/general/LocationService'
import { isRadaDuzedi } from '@/components/login/access'
import { useLoginService, type Member } from '@/components/login/LoginService'
import { usePaymentService } from '@/components/payment/PaymentService'
import { useSettingsService } from '@/components/settings/SettingsService'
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
  const isBlocked = (pack?: PackageRecord | false, place?: Residence | false): boolean =>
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

  return { isHighStakes, isBlocked, canPurchase, whereabouts, check }
})
