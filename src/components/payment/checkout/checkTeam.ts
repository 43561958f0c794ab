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
  fantasybucks,
  purchases = [],
}: OpenOrder): Promise<void> {
  const isPhoneStore = !!store && store !== PaymentConstants.DEFAULT
  const due = items.filter(({ id }) => !purchases.some((one) => one.id === id))
  const login = useLoginService()
  const mayLoad = kind === 'team' || fantasybucks > 0 || (isPhoneStore && due.length > 0)
  if (!login.isLoggedIn() || paid || !mayLoad) return
  await login.reload().catch((reason) => {
    // The login service has told the member to sign in again.
    if (isSignInRefused(reason)) throw new Outdated()
    log.warn('The team may have changed:', reason)
  })
  const now = team ? login.getTeam(team) : undefined
  if (!isPhoneStore || !now) return
  const has = { A: now.protected, R: !needsUpgradePackage(now) }
  const owned = due.find(({ id }) => has[id[0] as keyof typeof has])
  if (owned) throw new Error(`Already owned: ${owned.title}`)
}
