import { ref } from 'vue'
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
import { useDraft } from '@/components/login/useDraft'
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

export const CONTACT_FORM = 'contact'

/** The contact form, on a screen of its own or in a window. */
export function ContactFormCtrl(sent = () => {}) {
  const login = useLoginService()
  const loader = useLoaderService()
  const router = useRouter()
  const { address } = usePlace()

  const draft = useDraft(CONTACT_FORM, { fullname: '', email: '', phone: '', problem: '', message: '' })
  const { form } = draft
  const invalid = ref<Record<string, true>>({})
  /** Hides the note about lineup changes once the form has errors. */
  const hasErrors = ref(false)
  listen('flash:message', (messages) => {
    if (messages.length) hasErrors.value = true
  })

  /** Call this before the form appears. */
  function prepare(): void {
    trackContact()
    hasErrors.value = false
    invalid.value = {}
    fill()
    // Customer service answers to the address in this form. The member may have changed theirs on another device.
    if (login.isLoggedIn()) login.renew().then(fill, () => {})
  }

  /** Fills in the member's name and addresses as they are now, except for those that the member has changed here. */
  function fill(): void {
    const member = login.getMember()
    draft.open(String(member?.id ?? ''), {
      fullname: [member?.firstname, member?.lastname].filter(Boolean).join(' '),
      email: member?.email ?? '',
      phone: member?.address?.homephone ?? '',
    })
  }
  listen('update:member', fill)

  async function send(visit: AbortSignal): Promise<void> {
    invalid.value = {}
    loader.show('Preparing…')
    const mail = await draft.prepare()
    if (!mail) return
    const { fullname, phone } = mail.content
    if (!visit.aborted) {
      $flash()
      loader.update('Sending…')
    }
    try {
      await useContactService().send({
        ...mail.content,
        ...splitName(fullname),
        phone: phoneDigits(phone),
        ...supportFacts(),
      })
    } catch (reason) {
      return refuse(reason)
    }
    mail.settle()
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

  return { form, invalid, hasErrors, isMember, prepare, send, closed: draft.close }
}

export type ContactFormState = ReturnType<typeof ContactFormCtrl>

/** The contact screens exist in four frames. Returns the one that this address belongs to. */
const frameOf = (address: string) => /^\/(auth|reg|member\/reg|member)(?=\/|$)/.exec(address)?.[0] ?? '/auth'
