import { reactive, ref } from 'vue'
import { says } from '@/app/readers'
import { closeKeyboard } from '@/app/keyboard'
import { onScreen } from '@/app/screen'
import { $flash } from '@/components/flash'
import { useAnalyticsService } from '@/components/general/AnalyticsService'
import { useLoaderService } from '@/components/layout/LoaderService'
import { useSettingsService } from '@/components/settings/SettingsService'
import { useLoginService } from './LoginService'
import { useLoginTabs } from './LoginTabCtrl'

const emptyForm = () => ({ email: '', answer: '', memberid: '' as string | number, password: '' })

/** A forgotten password: the e-mail address, then the security question, then the way in. */
export function ForgotLoginCtrl() {
  const { login } = useLoginTabs()
  const loader = useLoaderService()
  const step = ref<1 | 2 | 3>(1)
  /** The password stays here until the screen is shown again: it is never seen, kept or logged. */
  const form = reactive(emptyForm())
  const question = ref('')

  const trackView = (part = '') =>
    useAnalyticsService().trackView({ location: `/myaccount/recover/${part}`, title: 'Forgot Password' })

  onScreen({
    entering() {
      step.value = 1
      question.value = ''
      Object.assign(form, emptyForm())
    },
    shown: () => trackView(),
    leaving: closeKeyboard,
    left: loader.remove,
  })

  async function getQuestion(): Promise<void> {
    await attempt(
      'Validating…',
      async () => {
        const reply = await useLoginService().getQuestion(form)
        form.memberid = reply.id
        question.value = reply.question
        step.value = 2
        trackView('question')
      },
      (reason) =>
        reason instanceof Error && says(reason.message, ['could not verify'])
          ? 'Unknown email address provided.'
          : 'Invalid email address provided.',
    )
  }

  async function checkAnswer(): Promise<void> {
    await attempt(
      'Verifying…',
      async () => {
        form.password = (await useLoginService().checkAnswer(form)).password
        step.value = 3
        trackView('answer')
      },
      () => 'Invalid answer provided.',
    )
  }

  async function attempt(wait: string, ask: () => Promise<void>, apology: (reason: unknown) => string) {
    if (!useSettingsService().online) return $flash.error('Connection failed. Check connection.')
    $flash()
    loader.show(wait)
    try {
      await ask()
    } catch (reason) {
      $flash.error(apology(reason))
    } finally {
      loader.hide()
    }
  }

  return { step, form, question, getQuestion, checkAnswer, login }
}
