/*
 * Leads through three steps: the e-mail address, the security question and the password that the
 * server returns. Both requests go through one shared helper, which shows the wait, turns failures
 * into messages and returns nothing when a step must not advance. Each reply is written into the
 * form, because the next request reads it from there. The form is reset both on entering the
 * screen and after leaving it.
 */
import { reactive, ref } from 'vue'
import { closeKeyboard } from '@/app/keyboard'
import { says } from '@/app/readers'
import { isUnreachable, Outdated } from '@/app/request'
import { onScreen } from '@/app/screen'
import { useSettingsService } from '@/app/settings/SettingsService'
import { $flash } from '@/components/flash'
import { useLoaderService } from '@/components/layout/LoaderService'
import { useLoginService } from '@/components/login/LoginService'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'

/**
 * A function, so each reset gets fresh values instead of an object that was already changed.
 */
const emptyForm = () => ({ email: '', answer: '', memberid: '' as string | number, password: '' })

/** Recovers a forgotten password: asks for the e-mail address, then the security question. */
export function usePasswordRecovery() {
  const loader = useLoaderService()
  const step = ref<1 | 2 | 3>(1)
  /** The password stays in this form until the screen is left. Never store or log it. */
  const form = reactive(emptyForm())
  const question = ref('')
  /** The server refused the address or the answer. */
  const refused = ref(false)

  const trackView = (part = '') =>
    useAnalyticsService().trackView({ location: `/myaccount/recover/${part}`, title: 'Forgot Password' })

  function begin(): void {
    step.value = 1
    refused.value = false
    // A signed-in member finds their address filled in; for anyone else the field is empty.
    Object.assign(form, emptyForm(), { email: useLoginService().getMember()?.email ?? '' })
  }

  onScreen({ entering: begin, shown: () => trackView(), leaving: closeKeyboard, left: begin })

  async function getQuestion(visit: AbortSignal): Promise<void> {
    const ask = () => useLoginService().getQuestion(form, visit)
    const reply = await attempt('Validating…', ask, emailRefused)
    // The step stays as it is, so the member can correct the input and try again.
    if (!reply) return
    // `checkAnswer` sends this same form, so the id must be in it before step 2 begins.
    form.memberid = reply.id
    question.value = reply.question
    step.value = 2
    trackView('question')
  }

  async function checkAnswer(visit: AbortSignal): Promise<void> {
    const ask = () => useLoginService().checkAnswer(form, visit)
    const reply = await attempt('Verifying…', ask, answerRefused)
    if (!reply) return
    form.password = reply.password
    step.value = 3
    trackView('answer')
  }

  /** Returns `undefined` on failure, after telling the member. */
  async function attempt<T>(wait: string, ask: () => Promise<T>, apology: (reason: unknown) => string) {
    refused.value = false
    // `void` makes the result undefined, which callers treat like any other failure. No request is
    // made.
    if (!useSettingsService().online) return void $flash.untilOnline(NO_CONNECTION)
    $flash()
    loader.show(wait)
    try {
      return await ask()
    } catch (reason) {
      if (reason instanceof Outdated) return
      // Only an answer from the server counts as a refusal. If it couldn't be reached, the input
      // may be right and isn't marked.
      refused.value = !isUnreachable(reason)
      if (refused.value) $flash.error(apology(reason))
      else $flash.untilOnline(NO_CONNECTION)
    }
  }

  return { step, form, question, refused, getQuestion, checkAnswer }
}

export type PasswordRecovery = ReturnType<typeof usePasswordRecovery>

const NO_CONNECTION = 'Connection failed. Check connection.'

/**
 * A message with "could not verify" means an unknown address; any other reason, even one that
 * isn't an `Error`, is reported as an invalid one.
 */
const emailRefused = (reason: unknown) =>
  reason instanceof Error && says(reason.message, ['could not verify'])
    ? 'Unknown email address provided.'
    : 'Invalid email address provided.'

const answerRefused = () => 'Invalid answer provided.'
