import { reactive } from 'vue'
import { $flash } from '@/components/flash'
import { useLocationService } from '@/components/general/LocationService'
import { useLoaderService } from '@/components/layout/LoaderService'
import { useLoginService } from '@/components/login/LoginService'
import { useOrderBook } from '@/components/payment/orders/OrderBook'
import { useRegistrationFormService } from './RegistrationFormService'
import { useRegistrationService } from './RegistrationService'
import type { Residence } from './residence'
import { noticeAddress } from './steps'
import { trackSignUp } from './trackSignUp'
import { useAccountCheck } from './useAccountCheck'
import { useSignUp } from './useSignUp'

/** The form on the sign-up's start page. If the address or the security question is missing, a window asks for it. */
export function useStartForm() {
  const { isBlocked, findDevicePlace } = useRegistrationService()
  const { fillCityAndState } = useRegistrationFormService()
  const { open, toTeam } = useSignUp()
  const login = useLoginService()
  const { form, invalid, checkAccount } = useAccountCheck()
  /** True for the window that is open: "Address Needed" or "Security Question". */
  const asks = reactive({ address: false, question: false })

  async function signUp(visit: AbortSignal): Promise<void> {
    const hasOrdered = useOrderBook()
      .abandonedOrders()
      .some(({ kind }) => kind === 'team')
    const account = await checkAccount(visit)
    if (visit.aborted) return
    trackSignUp('info', 'Personal Information')
    if (!account) return
    if (hasOrdered && account === 'member' && login.getMember()?.teams?.length) return showTeam()
    try {
      const isTurnedAway = await isBarred(account)
      if (visit.aborted) return
      if (isTurnedAway) await open(noticeAddress('restricted', account === 'member'))
      // The zip code and position are allowed, so the visitor has chosen a wrong state from the list, or none. Ask
      // for the address.
      else if (account === 'new' && (!form.state || isBlocked(false, form))) asks.address = true
      else if (account === 'new') await next()
      else await toTeam()
    } catch (reason) {
      invalid.value = { postalcode: true }
      $flash.error(reason)
    }
  }

  /**
   * The app was closed before the reply to an earlier order for a new team arrived. Show the member's teams, so that
   * they don't pay twice.
   */
  async function showTeam(): Promise<void> {
    await open('/member/teams')
    $flash.info('You have a team already. Check it before you buy more.')
  }

  /**
   * True if the person can't play because of where they live or where the device is. Home is the address in a
   * member's account, or the place of a visitor's zip code.
   */
  async function isBarred(account: 'member' | 'new'): Promise<boolean> {
    const home = account === 'new' ? await placeOfZip() : login.getMember()?.address
    if (isBlocked(false, home)) return true
    const place = await findDevicePlace()
    if (place && account === 'new' && !home?.state) fillCityAndState(place)
    return isBlocked(false, place)
  }

  async function placeOfZip(): Promise<Residence> {
    useLoaderService().update('Validating…')
    const found = await useLocationService().checkZip(form.postalcode, form.country)
    const place = found ? found.location : {}
    fillCityAndState(place)
    return place
  }

  async function next(): Promise<void> {
    asks.address = false
    asks.question = !form.passhintquestion || !form.passhintanswer
    if (!asks.question) await toTeam()
  }

  return { form, invalid, asks, signUp, next }
}
