import { logger } from '@/app/logger'
import { needsUpgradePackage } from '@/components/login/access'
import { useLoginService } from '@/components/login/LoginService'
import type { OpenOrder } from '@/components/payment/orders/openOrder'
import { PaymentConstants } from '@/components/payment/PaymentConstants'

const log = logger('CheckoutService')

/**
 * Throws if the team already has what the order contains, for example because the member bought it on another device.
 * The store would charge for it again, and then the game would refuse the order.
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
