import { reactive } from 'vue'
import { $flash } from '@/components/flash'
import { useLocationService } from '@/components/general/LocationService'
import { useLoaderService } from '@/components/layout/LoaderService'
import { useLoginService } from '@/components/login/LoginService'
import { useOrderBook } from '@/components/payment/orders/OrderBook'
import { useRegistrationFormService } from './RegistrationFormService'
import { useRegistrationService } from './RegistrationService'
import { noticeAddress } from './steps'
import { trackSignUp } from './trackSignUp'
import { useAccountCheck } from './useAccountCheck'
import { useSignUp } from './useSignUp'

/** The first lines of a sign-up: who, and where from. What else it takes is asked only where it isn't known. */
export function useAccountStart() {
  const { isBlocked, whereabouts } = useRegistrationService()
  const { locate } = useRegistrationFormService()
  const { open, toTeam } = useSignUp()
  const { form, invalid, checkAccount } = useAccountCheck()
  /** What is still missing, in a window over the page. */
  const asks = reactive({ address: false, question: false })

  async function signUp(visit: AbortSignal): Promise<void> {
    const hasOrdered = useOrderBook()
      .abandonedOrders()
      .some(({ kind, sent }) => kind === 'team' && sent)
    const account = await checkAccount(visit)
    if (visit.aborted) return
    trackSignUp('info', 'Personal Information')
    if (!account) return
    if (hasOrdered && account === 'member' && useLoginService().getMember()?.teams?.length) return showTeam()
    try {
      const isBarred = (account === 'new' && (await isBarredByZip())) || (await isBarredByPlace())
      if (visit.aborted) return
      if (isBarred) await open(noticeAddress('restricted', account === 'member'))
      else if (account === 'new' && !form.state) asks.address = true
      else await next()
    } catch (reason) {
      invalid.value = { postalcode: true }
      $flash.error(reason)
    }
  }

  /** The app ended before it heard that the team was signed up: nobody pays for it again unawares. */
  async function showTeam(): Promise<void> {
    await open('/member/teams')
    $flash.info('You have a team already. Check it before you buy more.')
  }

  async function isBarredByZip(): Promise<boolean> {
    useLoaderService().update('Validating…')
    const found = await useLocationService().checkZip(form.postalcode, form.country)
    locate(found ? found.location : {})
    return !!found && isBlocked(false, found.location)
  }

  /** By the address on file, or by where the device is. */
  async function isBarredByPlace(): Promise<boolean> {
    if (isBlocked(false, form)) return true
    const place = await whereabouts()
    if (place && !form.state) locate(place)
    return isBlocked(false, place)
  }

  async function next(): Promise<void> {
    asks.address = false
    asks.question = !form.passhintanswer
    if (!asks.question) await toTeam()
  }

  return { form, invalid, asks, signUp, next }
}
