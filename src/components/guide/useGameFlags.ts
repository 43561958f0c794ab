import { computed, reactive, toRefs } from 'vue'
import { listen } from '@/app/events'
import { onScreen } from '@/app/screen'
import { useLoginService } from '@/components/login/LoginService'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import { useRegistrationService } from '@/components/reg/RegistrationService'

/**
 * Decides which facts the texts about the game may mention. Some app stores don't allow prizes, or prices other than
 * their own. Texts that a store forbids have classes like "hide-google".
 */
export function useGameFlags() {
  const login = useLoginService()
  const payment = usePaymentService()
  const registration = useRegistrationService()

  const flags = reactive({
    /** Something can be bought in the app. */
    hasPayment: false,
    hasPayPal: false,
    isHighStakes: false,
  })

  function readPayment(force = false): void {
    const ways = payment.getAvailable()
    flags.hasPayment = ways.length > 0
    flags.hasPayPal = ways.includes('PayPal')
    flags.isHighStakes = registration.isHighStakes(force)
  }

  readPayment()
  onScreen({ entering: readPayment })
  listen('event:game', () => (flags.isHighStakes = registration.isHighStakes(true)))
  // Show prices when they become known, but never remove them while somebody is reading.
  listen('event:payment', () => payment.getAvailable().length > 0 && readPayment(true))

  return {
    ...toRefs(flags),
    /** An app store's reviewer is signed in. */
    isReviewer: computed(() => login.isReviewer()),
    isLoggedIn: computed(() => login.isLoggedIn()),
  }
}
