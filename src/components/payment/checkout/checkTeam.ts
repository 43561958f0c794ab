import { logger } from '@/app/logger'
import { needsUpgradePackage } from '@/components/login/access'
import { useLoginService } from '@/components/login/LoginService'
import type { OpenOrder } from '@/components/payment/orders/openOrder'
import { PaymentConstants } from '@/components/payment/PaymentConstants'

const log = logger('CheckoutService')

/**
 * Stops an order for something that the team has already: a store would charge for it, and the game then refuse it. The
 * team may have got it after the screen was drawn, from a late approval or on another device.
 */
export async function checkTeam({ team, store, paid, items, purchases = [] }: OpenOrder): Promise<void> {
  const due = items.filter(({ id }) => !id.startsWith('T') && !purchases.some((one) => one.id === id))
  if (!team || !store || store === PaymentConstants.DEFAULT || paid || !due.length) return
  const login = useLoginService()
  await login.reload().catch((reason) => log.warn('The team may have changed:', reason))
  const now = login.getTeam(team)
  const owned = due.find(({ id }) => (id.startsWith('A') ? now?.protected : !needsUpgradePackage(now)))
  if (owned) throw new Error(`Already owned: ${owned.title}`)
}
