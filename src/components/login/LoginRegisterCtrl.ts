import { onScopeDispose, reactive, ref } from 'vue'
import { useRouter } from 'vue-router'
import { listen } from '@/app/events'
import { closeKeyboard } from '@/app/keyboard'
import { onScreen, useInView } from '@/app/screen'
import { $flash } from '@/components/flash'
import { useGameService } from '@/components/game/GameService'
import { readRefusal } from '@/components/layout/form/readRefusal'
import { splitName } from '@/components/layout/form/splitName'
import { useLoaderService } from '@/components/layout/LoaderService'
import { ask } from '@/components/layout/popup'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { useLoginService } from './LoginService'
import { prepareToSend, type Sent } from './prepareToSend'

const FAILED = 'Registration failed. Please try again.'

const emptyForm = () => ({
  fullname: '',
  email: '',
  password: '',
  passhintquestion: '',
  passhintanswer: '',
  optin: true,
})

/** A visitor who goes to one of these screens can come back to the form, so they aren't asked whether to leave it. */
const isSignUp = (path: string) => /\/auth\/(reg|join)/.test(path)

/** Opens an account without a team. */
export function LoginRegisterCtrl() {
  const game = useGameService()
  const loader = useLoaderService()
  const router = useRouter()
  const form = reactive(emptyForm())
  let sent: Sent<typeof form> | undefined
  /** Fields that the server has refused. */
  const invalid = ref<Record<string, true>>({})
  /** The season whose sign-ups have closed, by its year. `undefined` while they are open, or as long as nobody knows. */
  const closedSeason = ref<string>()
  const isInView = useInView()

  const trackView = (part = '') =>
    useAnalyticsService().trackView({ location: `/myaccount/register/${part}`, title: 'Account Setup' })

  function readCalendar(): void {
    closedSeason.value =
      game.isRegistration() || !game.isKnown()
        ? undefined
        : (game.getDetails().registration?.START_DATE?.slice(0, 4) ?? '')
  }
  listen('event:game', readCalendar)

  onScreen({
    entering() {
      readCalendar()
      if (!useLoginService().isLoggedIn()) return
      reset()
      void router.replace('/member/teams')
    },
    shown: () => trackView(),
    leaving: closeKeyboard,
  })

  function reset(): void {
    Object.assign(form, emptyForm())
    sent = undefined
    invalid.value = {}
  }

  // ------------------------------------------------------------- leaving a started form

  const isStarted = () => {
    const { optin: _, ...typed } = form
    return Object.values(typed).some(Boolean)
  }

  onScopeDispose(
    router.beforeEach(async (to) => {
      if (!isInView() || !isStarted() || isSignUp(to.path)) return true
      const answer = await ask<'cancel' | 'ok'>({
        title: 'Skip Registration',
        text: 'Are you sure you want to leave and skip your registration?',
        choices: { cancel: 'Cancel', ok: 'OK' },
      })
      // The account was created while the question was open, and My Teams has opened. After `false` the router would put
      // this form's address back.
      if (!answer) return true
      if (answer !== 'ok') return false
      reset()
      $flash()
      trackView('cancel')
      return true
    }),
  )

  // ------------------------------------------------------------- signing up

  async function register(visit: AbortSignal): Promise<void> {
    $flash()
    invalid.value = {}
    loader.show('Joining QOR…')
    const account = await prepareToSend({ ...form }, sent)
    if (!account || visit.aborted) return
    sent = account
    try {
      const { sale } = await useLoginService().register({ ...account, ...splitName(account.fullname) })
      if (!(sale as { confirmation?: unknown }).confirmation) throw new Error(FAILED)
      await welcome()
    } catch (reason) {
      // A visitor who has left the screen must not see its errors.
      if (!visit.aborted) refuse(reason)
    }
  }

  async function welcome(): Promise<void> {
    closeKeyboard()
    trackView('confirm')
    // With an empty form the visitor isn't asked whether to leave.
    reset()
    await router.replace(useLoginService().isLoggedIn() ? '/member/teams' : '/auth/login')
    $flash.success('Welcome to Qorvanta.')
  }

  function refuse(reason: unknown): void {
    const { messages, invalid: fields } = readRefusal(reason, { email: ['email', 'Invalid email address.'] })
    invalid.value = fields
    $flash.error(messages.length ? messages : FAILED)
    trackView('error')
  }

  return { form, invalid, closedSeason, register }
}
