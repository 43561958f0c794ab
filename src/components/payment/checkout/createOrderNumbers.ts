import { logger } from '@/app/logger'
import { isUnreachable } from '@/app/request'
import { useLoginService } from '@/components/login/LoginService'
import { canShareNumber, needsNumber, type OpenOrder } from '@/components/payment/orders/openOrder'
import { unreportedPurchases } from '@/components/payment/stores/buyAtStore'
import type { OrderKind } from '@/components/payment/types'

const log = logger('CheckoutService')

interface KeptNumber {
  transaction: string
  team?: string
  /** True if the game has recorded a payment under this number but has refused the lineup. */
  hasSale: boolean
}

/**
 * The transaction numbers of orders. The game records only one sale for each number, even if the request arrives
 * twice. So if an order is tried again, it keeps its number, and the member isn't charged twice.
 */
export function createOrderNumbers() {
  const login = useLoginService()
  const kept = new Map<OrderKind, KeptNumber>()

  /** Keeps the number of a failed order, for the next try. */
  function keep({ kind, transaction, team }: OpenOrder, hasSale: boolean): void {
    if (transaction) kept.set(kind, { transaction, team, hasSale })
  }

  /**
   * Returns the number of the last try, or a new one. Returns `undefined` only if no number came from the server and
   * the order is safe without one.
   */
  async function numberFor(order: OpenOrder): Promise<string | undefined> {
    const last = kept.get(order.kind)
    // The game would return the earlier sale, and not record what the phone's store has sold since.
    const hasNews = () => unreportedPurchases(order, []).length > 0
    const canReuse = last && (!last.hasSale || (canShareNumber(last, order) && !hasNews()))
    return canReuse ? last.transaction : newNumber(order)
  }

  async function newNumber(order: OpenOrder): Promise<string | undefined> {
    try {
      const { transaction } = await login.getTransaction()
      if (transaction) return transaction
    } catch (reason) {
      log.warn('No transaction number:', reason)
      if (needsNumber(order) && isUnreachable(reason)) throw reason
    }
    if (needsNumber(order)) throw new Error('Cannot save. Try again later.')
    return undefined
  }

  return {
    keep,
    numberFor,
    forget: (kind: OrderKind) => void kept.delete(kind),
    forgetAll: () => kept.clear(),
  }
}
