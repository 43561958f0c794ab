import { defineStore } from 'pinia'
import { ref } from 'vue'
import { sameId } from '@/app/readers'
import { useLoginService } from '@/components/login/LoginService'
import { useCacheService } from '@/components/settings/CacheService'
import { openStore } from '@/components/settings/openStore'
import type { Order, Purchase } from './types'

/** An order as it is written down: all that it takes to ask later what became of it, and no card. */
export interface OpenOrder extends Order {
  /** It went out, and no answer came. */
  sent?: boolean
  /** Recorded, though the new team wasn't: the next try with the same number costs nothing. */
  paid?: boolean
  /** What the member had when it went out: Fantasy Bucks and teams tell whether it arrived. */
  balance?: number
  teams?: string[]
}

/**
 * What must outlive a dead battery: the order that is on its way, one for each member, and what stores have
 * sold and the game doesn't know yet.
 */
export const useOrderBook = defineStore('OrderBook', () => {
  const cache = useCacheService()
  const store = openStore('orders')
  /** From the tap to the outcome. Nothing else is paid or settled meanwhile. */
  const busy = ref(false)
  const purchases = ref(cache.get<Purchase[]>(store, 'purchases', []))

  const key = (member?: string) => `/order/${member ?? 'new'}`
  const read = (member?: string) => cache.get<OpenOrder>(store, key(member))
  const write = (order: OpenOrder) => void cache.set(store, key(order.member), order)
  const close = ({ member }: Order) => void cache.remove(store, key(member))

  const keep = () => void cache.set(store, 'purchases', purchases.value)

  /** A charge is known by its number: told twice, it is one purchase. */
  function add(purchase: Purchase): Purchase {
    const held = purchases.value.find((one) => isSame(one, purchase))
    if (held) Object.assign(held, purchase)
    else purchases.value.push(purchase)
    keep()
    return held ?? purchase
  }

  function remove(purchase: Purchase): void {
    purchases.value = purchases.value.filter((one) => !isSame(one, purchase))
    keep()
  }

  /** Nobody sees what another member has bought on this phone. */
  const own = () => {
    const id = useLoginService().getMember()?.id
    return purchases.value.filter(({ member }) => member === undefined || sameId(member, id))
  }

  return { busy, purchases, read, write, close, add, remove, own }
})

const isSame = (a: Purchase, b: Purchase) => a.source === b.source && a.transaction === b.transaction
