import { computed, reactive, toRefs } from 'vue'
import { listen } from '@/app/events'
import { onScreen } from '@/app/screen'
import { useLoginService } from '@/components/login/LoginService'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import { useRegistrationService } from '@/components/reg/RegistrationService'

/**
 * What the texts about the game may tell, here and now. Some app stores allow no prizes and no prices beside
 * their own: what may not be said there has the style classes "hide-google" and the like.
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
  // Prices come in at once; they don't go from under the reader's eyes.
  listen('event:payment', () => payment.getAvailable().length > 0 && readPayment(true))

  return {
    ...toRefs(flags),
    /** An app store looks the app over. */
    isReviewer: computed(() => login.isReviewer()),
    isLoggedIn: computed(() => login.isLoggedIn()),
  }
}
