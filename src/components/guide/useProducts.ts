import { computed, ref } from 'vue'
import { listen } from '@/app/events'
import { onScreen } from '@/app/screen'
import { money } from '@/components/payment/money'
import { usePaymentService, type Product } from '@/components/payment/stores/PaymentService'

/** What the stores sell now, for texts that mention a price. */
export function useProducts() {
  const payment = usePaymentService()
  const products = ref<Product[]>([])
  const read = () => (products.value = payment.getProducts())
  read()
  onScreen({ entering: read })
  listen('event:payment', read)

  return {
    products,
    benchsafe: computed(() => products.value.findLast(({ name }) => name === 'Benchsafe')),
    seasonPass: computed(() => products.value.find(({ name }) => /\bPass\b/.test(name))),
  }
}

/** What the product costs on this device. */
export const priceOf = ({ price, original, currency }: Product) => money(price ?? original, currency)

/**
 * The list price, to cross out beside a price that is over a dollar lower. List prices are in dollars, so prices in other
 * currencies have none.
 */
export const formerPrice = ({ price = 0, original = 0, currency }: Product) =>
  !currency && original > price + 1 ? original : undefined
