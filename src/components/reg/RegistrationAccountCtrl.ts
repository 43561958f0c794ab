import { computed, ref } from 'vue'
import { closeKeyboard, isKeyboardOpen } from '@/app/keyboard'
import { onScreen } from '@/app/screen'
import { countryOf } from '@/components/layout/form/fieldProblems'
import { useLoginService } from '@/components/login/LoginService'
import { useRegistrationService } from './RegistrationService'
import { noticeAddress } from './steps'
import { trackSignUp } from './trackSignUp'
import { useAccountCheck } from './useAccountCheck'
import { useSignUp } from './useSignUp'
import { useStepBack } from './useStepBack'

/** The page "Account Details", on which a visitor enters their name, address and security question. */
export function RegistrationAccountCtrl() {
  const login = useLoginService()
  const { isBlocked } = useRegistrationService()
  const { hasPicks, steps, open, toTeam } = useSignUp()
  const { form, invalid, checkAccount } = useAccountCheck()

  /**
   * True if the visitor can tap the button that saves. The street isn't checked here: if it is missing, the tap marks
   * its field.
   */
  const isFilled = computed(() => {
    const { fullname, email, password, passhintquestion, passhintanswer, city, state, postalcode } = form
    return [fullname, email, password, passhintquestion, passhintanswer, city, state, postalcode].every(
      Boolean,
    )
  })

  /** True once the start page has accepted an account. That page asks for no street, so this screen doesn't need one. */
  const isComplete = ref(false)

  onScreen({
    entering() {
      form.optin ??= true
      isComplete.value ||= steps.account
    },
    shown: () => trackSignUp('info', 'Personal Information'),
    leaving: closeKeyboard,
  })

  async function save(visit: AbortSignal): Promise<void> {
    if (isBlocked(false, { ...form, country: countryOf(form.postalcode) })) return openRestricted()
    const account = await checkAccount(visit)
    if (!account || visit.aborted) return
    // The typed address was allowed. But the account may exist already, with an address where the game isn't allowed.
    if (isBlocked(false, login.getMember()?.address)) await openRestricted()
    else await toTeam()
  }

  async function openRestricted(): Promise<void> {
    await open(noticeAddress('restricted', login.isLoggedIn()))
  }

  return {
    form,
    invalid,
    nextStep: computed(() => (hasPicks.value ? 'Set Lineup' : 'Set Team Name')),
    isFilled,
    isComplete,
    save,
    up: useStepBack('/auth/login'),
    isKeyboardOpen,
    closeKeyboard,
  }
}
