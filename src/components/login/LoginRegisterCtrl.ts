import { onScopeDispose, reactive, ref } from 'vue'
import { useRouter } from 'vue-router'
import { askBeforeUnload } from '@/app/askBeforeUnload'
import { listen } from '@/app/events'
import { closeKeyboard } from '@/app/keyboard'
import { isRefused, isUnreachable } from '@/app/request'
import { onScreen } from '@/app/screen'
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
  /** The last try whose reply was lost. It may have opened the account. */
  let unanswered: typeof sent
  /** Fields that the server has refused. */
  const invalid = ref<Record<string, true>>({})
  /** The season whose sign-ups have closed, by its year. `undefined` while they are open, or as long as nobody knows. */
  const closedSeason = ref<string>()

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
    entering: readCalendar,
    shown: () => trackView(),
    leaving: closeKeyboard,
  })

  function reset(): void {
    Object.assign(form, emptyForm())
    sent = unanswered = undefined
    invalid.value = {}
  }
  listen('event:login', reset)
  listen('event:logout', reset)

  // ------------------------------------------------------------- leaving a started form

  const isStarted = () => {
    const { optin: _, ...typed } = form
    return Object.values(typed).some(Boolean)
  }

  askBeforeUnload(isStarted)
  onScopeDispose(
    // This also runs on the screen for new teams, from which the visitor can come back to this form.
    router.beforeEach(async (to) => {
      if (!isStarted() || isSignUp(to.path)) return true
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
      await open(account)
      await welcome()
    } catch (reason) {
      if (isUnreachable(reason)) unanswered = account
      // A visitor who has left the screen must not see its errors.
      if (!visit.aborted) refuse(reason)
    }
  }

  async function open(account: Sent<typeof form>): Promise<void> {
    const earlier = unanswered
    try {
      const { sale } = await useLoginService().register({ ...account, ...splitName(account.fullname) })
      if (!(sale as { confirmation?: unknown }).confirmation) throw new Error(FAILED)
    } catch (reason) {
      if (!isRefused(reason) || earlier?.email !== account.email) throw reason
      await change(earlier, account).catch(() => {
        throw reason
      })
    }
  }

  /** The earlier try has opened the account after all. Signs in, and saves what the visitor has corrected since. */
  async function change({ email, password: oldpass }: typeof form, account: typeof form): Promise<void> {
    const login = useLoginService()
    await login.login({ email, password: oldpass })
    const { fullname, password, passhintquestion, passhintanswer } = account
    const fields = { ...splitName(fullname), password, passhintquestion, passhintanswer, oldpass }
    await login
      .update(fields)
      .catch(() => $flash.keep('error', 'Your corrections were not saved. Please check your account.'))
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
    const { messages, invalid: fields } = readRefusal(reason, { email: ['email'] })
    invalid.value = fields
    $flash.error(messages.length ? messages : FAILED)
    trackView('error')
  }

  return { form, invalid, closedSeason, register }
}
