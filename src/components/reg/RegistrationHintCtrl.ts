import { computed, watch, type Ref } from 'vue'
import { trackSignUp } from './trackSignUp'
import { useSignUp } from './useSignUp'

/** The window "Security Question". It opens for new accounts if the question or its answer is missing. */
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

  /** Deletes the typed answer if the visitor has closed the window without tapping its button. */
  function forget(): void {
    if (!isAnswered) delete form.passhintanswer
    isAnswered = false
  }

  return { form, isFilled, verify, forget }
}
