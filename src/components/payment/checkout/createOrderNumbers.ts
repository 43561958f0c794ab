import { logger } from '@/app/logger'
import { ServiceError } from '@/app/request'
import { useLoginService } from '@/components/login/LoginService'
import { canShareNumber, needsNumber, type OpenOrder } from '@/components/payment/orders/openOrder'
import type { OrderKind } from '@/components/payment/types'

const log = logger('CheckoutService')

interface KeptNumber {
  transaction: string
  team?: string
  /** The game has recorded a sale under this number, and refused the lineup that it paid for. */
  hasSale: boolean
}

/**
 * The transaction numbers of orders. The game records one sale for each number, however often a request arrives: so
 * all tries of one order go out under the same number.
 */
export function createOrderNumbers() {
  const login = useLoginService()
  const kept = new Map<OrderKind, KeptNumber>()

  /** The next order of this kind goes on under the same number. */
  function keep({ kind, transaction, team }: OpenOrder, hasSale: boolean): void {
    if (transaction) kept.set(kind, { transaction, team, hasSale })
  }

  /** The number of the last try, or a new one. Undefined only for an order that is safe without one. */
  async function numberFor(order: OpenOrder): Promise<string | undefined> {
    const last = kept.get(order.kind)
    const canReuse = last && (!last.hasSale || canShareNumber(last, order))
    return canReuse ? last.transaction : newNumber(order)
  }

  async function newNumber(order: OpenOrder): Promise<string | undefined> {
    try {
      const { transaction } = await login.getTransaction()
      if (transaction) return transaction
    } catch (reason) {
      log.warn('No transaction number:', reason)
      if (needsNumber(order) && reason instanceof ServiceError && !reason.refused) throw reason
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
