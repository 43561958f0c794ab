import { logger } from '@/app/logger'
import { Outdated } from '@/app/request'
import { needsUpgradePackage } from '@/components/login/access'
import { isSignInRefused, useLoginService } from '@/components/login/LoginService'
import type { OpenOrder } from '@/components/payment/orders/openOrder'
import { PaymentConstants } from '@/components/payment/PaymentConstants'

const log = logger('CheckoutService')

/**
 * Loads the member again before they pay. Throws if the game would refuse the order: a phone's store would charge for it
 * all the same. The reasons are that the sign-in has ended, or that the team already has what the order contains, for
 * example because the member bought it on another device.
 */
export async function checkTeam({
  kind,
  team,
  store,
  paid,
  items,
  purchases = [],
}: OpenOrder): Promise<void> {
  const isPhoneStore = !!store && store !== PaymentConstants.DEFAULT
  const due = items.filter(({ id }) => !id.startsWith('T') && !purchases.some((one) => one.id === id))
  const login = useLoginService()
  if (!login.isLoggedIn() || paid || !(kind === 'team' || (isPhoneStore && due.length))) return
  await login.reload().catch((reason) => {
    // The login service has told the member to sign in again.
    if (isSignInRefused(reason)) throw new Outdated()
    log.warn('The team may have changed:', reason)
  })
  const now = team ? login.getTeam(team) : undefined
  if (!isPhoneStore || !now) return
  const owned = due.find(({ id }) => (id.startsWith('A') ? now.protected : !needsUpgradePackage(now)))
  if (owned) throw new Error(`Already owned: ${owned.title}`)
}
