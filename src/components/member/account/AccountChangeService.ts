import { defineStore } from 'pinia'
import { computed, reactive, ref } from 'vue'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { isPresent } from '@/app/present'
import { errorText } from '@/app/readers'
import { isRefused, Outdated } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { $flash } from '@/components/flash'
import { phoneDigits } from '@/components/layout/form/fieldProblems'
import { useLoginService } from '@/components/login/LoginService'
import { useToastService } from '@/components/notify/ToastService'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { fieldIn, subjects, type FormName } from './accountForms'

const log = logger('AccountChangeService')

/** ms to wait after a form is saved, so that changes of several forms are sent together. */
const GATHERING = 2500
/** ms until a request without an answer is repeated. */
const AGAIN = 30_000

type Fields = Record<string, string>

/** The changes of one form that wait to be sent. Saving the form again replaces them. */
interface Change {
  fields: Fields
  /** The account when the member saved the form, and the time of that, in ms. */
  before: Fields
  saved: number
  /**
   * Fields that the server refused, with its reasons. They wait for a better value and don't hold up other changes.
   */
  refused?: Fields
}

/**
 * Changes of the account that are on their way to the server. They are kept only in memory, since they may include a
 * password.
 */
export const useAccountChangeService = defineStore('AccountChangeService', () => {
  const settings = useSettingsService()
  const login = useLoginService()

  /** The account screen is open, so tell the member there what happens to the changes. */
  const isWatched = ref(false)
  const changes = reactive(new Map<FormName, Change>())
  /** The member's current password, kept until the change that needs it has been sent. */
  let oldpass: string | undefined
  /** The last request while it has no answer. It may have taken effect, so it is repeated unchanged. */
  let sent: { form: Fields; changes: Change[] } | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  /** The request that is running. */
  let sending: Promise<void> | undefined
  /** Why the last request has saved nothing. */
  const failure = ref<'unanswered' | 'refused'>()
  const isUnanswered = () => failure.value === 'unanswered'

  // ------------------------------------------------------------- what has changed

  /** The account as the game has it, as far as the app knows. */
  const onRecord = computed<Fields>(() => {
    const { firstname = '', lastname = '', email = '', address } = login.getMember() ?? {}
    return { firstname, lastname, email, ...address }
  })

  /** Queues a form's changes. `password` is the member's current one, already checked, if the change needs it. */
  function save(name: FormName, fields: Fields, password?: string): void {
    changes.set(name, { fields, before: onRecord.value, saved: Date.now() })
    oldpass = password ?? oldpass
    plan()
  }

  function drop(name: FormName): void {
    changes.delete(name)
    forgetPassword()
  }

  const needsPassword = (name: FormName) => name === 'email' || name === 'password'

  function forgetPassword(): void {
    if (![...changes.keys()].some(needsPassword)) oldpass = undefined
  }

  const waiting = () => [...changes].filter(([, { refused }]) => !refused)

  /** All changes that can be sent now, as one form. */
  function gather(): Fields {
    const entries = waiting()
    const fields = Object.assign({}, ...entries.map(([, { fields }]) => fields))
    return entries.some(([name]) => needsPassword(name)) ? { ...fields, oldpass } : fields
  }

  // ------------------------------------------------------------- sending it

  function hold(): void {
    clearTimeout(timer)
    timer = undefined
  }

  function plan(wait = GATHERING): void {
    hold()
    if (settings.online && (sent || waiting().length)) timer = setTimeout(send, wait)
  }

  function send(): Promise<void> {
    hold()
    return (sending ??= request().finally(() => (sending = undefined)))
  }

  async function request(): Promise<void> {
    if (isWatched.value && !isUnanswered()) $flash()
    try {
      await dropOverruled()
      if (!sent && !waiting().length) return
      sent ??= { form: gather(), changes: waiting().map(([, change]) => change) }
      await login.update(sent.form)
      accept(sent)
      // Send changes that were made meanwhile.
      plan()
    } catch (reason) {
      log.warn('Not saved:', reason)
      if (!(reason instanceof Outdated)) refuse(reason)
    }
  }

  /**
   * A change may have waited for a connection for hours. If the member has changed the same part of the account
   * elsewhere since, that newer change holds.
   */
  async function dropOverruled(): Promise<void> {
    const late = waiting().filter(([, { saved }]) => !isPresent(saved))
    if (!late.length) return
    // Not `renew`: that waits for these changes.
    await login.reload()
    for (const [name, { fields, before }] of late) {
      const isNewer = (field: string) =>
        ![before, fields].some((known) => plain(field, known) === plain(field, onRecord.value))
      if (!Object.keys(fields).some(isNewer)) continue
      sent = undefined
      drop(name)
      $flash.keep(
        'warning',
        `Your ${subjects[name]} has been changed elsewhere. Your change here was dropped.`,
      )
    }
  }

  /** Waits for the running request, then sends the changes that were made meanwhile. */
  async function finish(): Promise<void> {
    await sending
    if (timer !== undefined) await send()
  }

  function accept({ form, changes: settled }: NonNullable<typeof sent>): void {
    sent = failure.value = undefined
    for (const [name, change] of changes) if (settled.includes(change)) changes.delete(name)
    if (form.password) oldpass = form.password
    forgetPassword()
    if (isWatched.value) useToastService().notify('Changes saved')
    const location = `/myaccount/${login.getMember()?.id}/updated`
    useAnalyticsService().trackView({ location, title: 'My Account' })
  }

  function refuse(reason: unknown): void {
    const turnedDown = sent?.changes ?? []
    const answer = isRefused(reason) && reason.reply.error
    const texts = errorText(answer).split('\n').filter(Boolean)
    if (texts.length || !sent?.form.transaction) sent = undefined
    const others = texts.filter((text) => !blame(text, turnedDown))
    failure.value = texts.length ? (others.length ? 'refused' : undefined) : 'unanswered'
    if (failure.value !== 'refused') plan(texts.length ? GATHERING : AGAIN)
    if (!isWatched.value) return
    if (!settings.online) useToastService().notify('Not connected')
    else if (!texts.length) $flash.untilOnline(reason)
    else if (others.length) $flash.error(others)
  }

  /** Marks the changes that an error is about as refused. Returns false if the error is about none of them. */
  function blame(text: string, turnedDown: Change[]): boolean {
    const field = fieldIn(text)
    const guilty = [...changes].filter(
      ([name, change]) =>
        turnedDown.includes(change) && (field === 'oldpass' ? needsPassword(name) : field! in change.fields),
    )
    for (const [, change] of guilty) change.refused = { ...change.refused, [field!]: text }
    return guilty.length > 0
  }

  /** Why changes haven't been saved yet. They would be lost if the app ended now. */
  const problem = computed(() => {
    if (!settings.online || isUnanswered()) return 'Not saved yet. Check connection.'
    return failure.value && 'Not saved yet.'
  })

  listen('member:signOut', (steps) => {
    if (changes.size && problem.value) steps.push('drop your unsaved account changes')
  })
  listen('app:online', () => plan())
  listen('app:offline', hold)
  // The system may end a paused app at any moment.
  listen('app:paused', () => timer !== undefined && void send())
  listen('member:leaving', (unfinished) => unfinished.push(finish()))
  listen('member:renewing', (unfinished) => unfinished.push(finish()))
  listen('app:active', () => plan())
  listen('event:logout', () => {
    hold()
    changes.clear()
    sent = oldpass = failure.value = undefined
  })

  return {
    isWatched,
    /** The account as the member has changed it, even if the changes haven't been saved yet. */
    account: computed<Fields>(() =>
      Object.assign({}, onRecord.value, ...[...changes.values()].map(({ fields }) => fields)),
    ),
    problem,
    find: (name: FormName) => changes.get(name),
    save,
    drop,
    gather,
    hold,
    plan,
  }
})

/** The game may write a value in another way than the member. */
const plain = (field: string, { [field]: value = '' }: Fields) =>
  field === 'homephone' ? phoneDigits(value) : value.trim().toLowerCase()
