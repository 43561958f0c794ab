import { computed, watch, type Ref } from 'vue'
import { trackSignUp } from './trackSignUp'
import { useSignUp } from './useSignUp'

/** The window "Security Question", for people who open an account. */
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

  /** If the window was closed without its button, drops the typed answer. */
  function forget(): void {
    if (!isAnswered) delete form.passhintanswer
    isAnswered = false
  }

  return { form, isFilled, verify, forget }
}
