import { computed, watch, type Ref } from 'vue'
import { countryOf } from '@/components/layout/form/fieldProblems'
import { useRegistrationService } from './RegistrationService'
import { noticeAddress } from './steps'
import { trackSignUp } from './trackSignUp'
import { useSignUp } from './useSignUp'

/** The window "Address Needed". It opens if the app can't find out the visitor's state by zip code or position. */
export function RegistrationAddressCtrl(opened: Ref<boolean | undefined>, next: () => void) {
  const { form, open } = useSignUp()
  const isFilled = computed(() => form.address && form.city && form.state && form.postalcode)

  watch(opened, (now) => now && trackSignUp('address', 'Personal Information'), { immediate: true })

  function verify(): unknown {
    form.country = countryOf(form.postalcode)
    return useRegistrationService().isBlocked(false, form) ? open(noticeAddress('restricted', false)) : next()
  }

  return { isFilled, verify }
}
