import { amount } from '@/app/readers'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { useLocationService } from '@/components/general/LocationService'
import { isRadaDuzedi } from '@/components/login/access'
import { useLoginService } from '@/components/login/LoginService'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import { isBarred, type Residence } from './residence'

/** Decides who may sign up, and which packages they can buy. */
export function createEligibility() {
  const login = useLoginService()
  const payment = usePaymentService()
  const terms = () => useGameService().getDetails().registration ?? {}
  let highStakes: boolean | undefined

  /**
   * True if the high stakes package "Rada Duzedi" is for sale, or the member has a team with it. The result is
   * remembered; `force` checks again.
   */
  function isHighStakes(force = false): boolean {
    if (force) highStakes = undefined
    highStakes ??= login.getMember()?.teams?.some(isRadaDuzedi) || sellsHighStakes()
    return highStakes ?? false
  }

  /**
   * True if the high stakes package is for sale. `undefined` until the game or the phone's store has sent its offers.
   */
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

  /**
   * True if people who live in `place` can't buy the package `pack`. Without `pack`: true if they can't play at all.
   */
  const isBlocked = (pack?: { code?: string } | false, place?: Residence | false): boolean =>
    !!place && isBarred(terms(), place, pack || undefined)

  /** True if the member lives where no package can be sold. So don't offer them an upgrade. */
  const isMemberBlocked = () => isBlocked(false, login.getMember()?.address)

  /** Rejects with the reason if the member can't buy this package. */
  async function canPurchase(sku: string, address: Residence | undefined = login.getMember()?.address) {
    const product = payment.getProducts().find(({ id }) => id.toLowerCase() === sku.toLowerCase())
    if (!product) throw new Error('Product not found.')
    const { packages = [] } = terms()
    if (!packages.length) throw new Error('No registration packages available.')
    const pack = packages.find(({ id }) => `R${id}` === product.id)
    if (!pack) throw new Error(`Cannot locate package #${product.id}`)
    if (!pack.code || !amount(pack.price)) return
    const place = await findDevicePlace()
    if (isBlocked(pack, place) || isBlocked(pack, address)) {
      throw new Error(`Cannot purchase: ${product.name}`)
    }
  }

  /** Returns the state and country in which the device is, if the app may ask for its position. */
  async function findDevicePlace(): Promise<Residence | undefined> {
    if (useSettingsService().geocode === false) return undefined
    const found = await useLocationService()
      .checkLocation()
      .catch(() => undefined)
    return (found && found.location) || undefined
  }

  return { isHighStakes, isBlocked, isMemberBlocked, canPurchase, findDevicePlace }
}
