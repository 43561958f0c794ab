import { reactive, ref } from 'vue'
import { useRouter } from 'vue-router'
import { listen } from '@/app/events'
import { closeKeyboard } from '@/app/keyboard'
import { usePlace } from '@/app/usePlace'
import { $flash } from '@/components/flash'
import { phoneDigits } from '@/components/layout/form/fieldProblems'
import { readRefusal } from '@/components/layout/form/readRefusal'
import { splitName } from '@/components/layout/form/splitName'
import { useLoaderService } from '@/components/layout/LoaderService'
import { useLoginService } from '@/components/login/LoginService'
import { prepareToSend } from '@/components/login/prepareToSend'
import { useToastService } from '@/components/notify/ToastService'
import { supportFacts } from './supportFacts'
import { useContactService } from './ContactService'
import { trackContact } from './trackContact'

/** Phrases in the server's error, and the form's own message or field for each. */
const words = {
  email: ['email', 'Invalid email address.'],
  phone: ['phone', 'Invalid phone number.'],
  reason: ['reason', 'No reason selected.'],
} satisfies Parameters<typeof readRefusal>[1]

/** The contact form, on a screen of its own or in a window. */
export function ContactFormCtrl(sent = () => {}) {
  const login = useLoginService()
  const loader = useLoaderService()
  const router = useRouter()
  const { address } = usePlace()

  const form = reactive(emptyForm())
  const invalid = ref<Record<string, true>>({})
  /** Hides the note about lineup changes once the form has errors. */
  const hasErrors = ref(false)
  let writer: unknown = false
  listen('flash:message', (messages) => {
    if (messages.length) hasErrors.value = true
  })

  /** Runs before the form appears. Drops the last message if it was sent; the other fields stay filled in. */
  function prepare(): void {
    trackContact()
    const member = login.getMember()
    if (!form.message && writer === member?.id) return
    writer = member?.id
    hasErrors.value = false
    invalid.value = {}
    Object.assign(form, emptyForm())
    if (!member) return
    form.fullname = [member.firstname, member.lastname].filter(Boolean).join(' ')
    form.email = member.email ?? ''
    form.phone = member.address?.homephone ?? ''
  }

  async function send(visit: AbortSignal): Promise<void> {
    invalid.value = {}
    loader.show('Preparing…')
    // Copy the fields now: the member may leave, which empties the form, before the message has been sent.
    const mail = { ...form, ...splitName(form.fullname), phone: phoneDigits(form.phone) }
    if (!(await prepareToSend(mail))) return
    if (!visit.aborted) {
      form.transaction = mail.transaction
      $flash()
      loader.update('Sending…')
    }
    try {
      await useContactService().send({ ...mail, ...supportFacts() })
    } catch (reason) {
      return refuse(reason)
    }
    if (visit.aborted) return void useToastService().notify('Your message is on its way')
    hasErrors.value = false
    closeKeyboard()
    sent()
    void router.push(`${frameOf(address)}/contact/sent`)
  }

  function refuse(reason: unknown): void {
    const { messages, invalid: fields } = readRefusal(reason, words, () => '')
    invalid.value = fields
    $flash.error(messages.length ? messages : 'Message cannot be sent.')
    trackContact('error')
  }

  const isMember = () => login.isLoggedIn()

  return { form, invalid, hasErrors, isMember, prepare, send }
}

export type ContactFormState = ReturnType<typeof ContactFormCtrl>

const emptyForm = () => ({
  fullname: '',
  email: '',
  phone: '',
  problem: '',
  message: '',
  transaction: undefined as string | undefined,
})

/** The contact screens exist in four frames. Returns the one that this address belongs to. */
const frameOf = (address: string) => /^\/(auth|reg|member\/reg|member)(?=\/|$)/.exec(address)?.[0] ?? '/auth'
