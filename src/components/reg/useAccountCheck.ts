import { ref } from 'vue'
import { isUnreachable, Outdated } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { $flash } from '@/components/flash'
import { countryOf } from '@/components/layout/form/fieldProblems'
import { readRefusal } from '@/components/layout/form/readRefusal'
import { useLoaderService } from '@/components/layout/LoaderService'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { useRegistrationFormService } from './RegistrationFormService'
import { useRegistrationService } from './RegistrationService'

/** Checks the typed e-mail address and password. If they belong to an account, the person is signed in. */
export function useAccountCheck() {
  const registration = useRegistrationFormService()
  const form = registration.getDetails()
  /** The names of the fields that the server has refused. The form marks them. */
  const invalid = ref<Record<string, true>>({})

  /**
   * Returns "member" if the account exists: the person is now signed in. Returns "new" if the order will create the
   * account. Returns `undefined` if the server has refused: the person has seen a notice.
   */
  async function checkAccount(visit: AbortSignal): Promise<'member' | 'new' | undefined> {
    clear()
    form.country = countryOf(form.postalcode)
    useLoaderService().show('Verifying…')
    try {
      if (await useRegistrationService().check(form, visit)) {
        useAnalyticsService().trackEvent('login', { method: useSettingsService().appname })
        return 'member'
      }
      registration.acceptAccount()
      return 'new'
    } catch (reason) {
      if (!visit.aborted && !(reason instanceof Outdated)) refuse(reason)
      return undefined
    }
  }

  function clear(): void {
    $flash()
    invalid.value = {}
  }

  function refuse(reason: unknown): void {
    // A failed request says nothing about the password, so don't mark it.
    if (isUnreachable(reason)) return $flash.untilOnline(reason)
    const { messages, invalid: fields } = readRefusal(reason, { email: ['email'], password: ['password'] })
    invalid.value = fields
    $flash.error(messages)
  }

  return { form, invalid, clear, checkAccount }
}
