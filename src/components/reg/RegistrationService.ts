import { defineStore } from 'pinia'
import { useGameService } from '@/components/game/GameService'
import { isRadaDuzedi } from '@/components/login/access'
import { useLoginService } from '@/components/login/LoginService'
import { usePaymentService } from '@/components/payment/PaymentService'

/** Signing up a new team. Not possible in the app yet. */
export const useRegistrationService = defineStore('RegistrationService', () => {
  const payment = usePaymentService()
  let highStakes: boolean | undefined

  /** Is Rada Duzedi on offer, or does the member play it? Worked out once; with `force` again. */
  function isHighStakes(force = false): boolean {
    if (force) highStakes = undefined
    highStakes ??= useLoginService().getMember()?.teams?.some(isRadaDuzedi) || sellsHighStakes()
    return highStakes ?? false
  }

  /** Nothing while neither the game nor the store has told what they sell. */
  function sellsHighStakes(): boolean | undefined {
    const { packages } = useGameService().getDetails().registration ?? {}
    const products = payment.getProducts()
    if (packages?.length) {
      const skus = packages.filter(isRadaDuzedi).map(({ id }) => `R${id}`)
      return products.some(({ id }) => skus.includes(id))
    }
    if (!payment.isAvailable() || !products.length) return undefined
    return products.some(({ name }) => /\bRada Duzedi\b/i.test(name))
  }

  /** Rejects with the reason when the member may not buy this entry package. */
  async function canPurchase(_sku: string): Promise<void> {
    throw new Error('Product not found.')
  }

  return { isHighStakes, canPurchase }
})
