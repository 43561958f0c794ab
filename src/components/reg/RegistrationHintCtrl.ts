import { computed, watch, type Ref } from 'vue'
import { trackSignUp } from './trackSignUp'
import { useSignUp } from './useSignUp'

/** The security question of a new account. */
export function RegistrationHintCtrl(open: Ref<boolean | undefined>, next: () => void) {
  const { form } = useSignUp()
  const isFilled = computed(() => !!form.passhintquestion && !!form.passhintanswer)
  let isAnswered = false

  watch(
    open,
    (now) => {
      if (!now) return
      form.optin ??= true
      trackSignUp('hint', 'Personal Information')
    },
    { immediate: true },
  )

  function verify(): void {
    isAnswered = true
    next()
  }

  /** Closed without the button: an answer that nobody has confirmed counts for nothing. */
  function forget(): void {
    if (!isAnswered) delete form.passhintanswer
    isAnswered = false
  }

  return { form, isFilled, verify, forget }
}
