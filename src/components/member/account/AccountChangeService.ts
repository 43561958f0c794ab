import { defineStore } from 'pinia'
import { computed, reactive, ref } from 'vue'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { errorText } from '@/app/readers'
import { isRefused, Outdated } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { $flash } from '@/components/flash'
import { useLoginService } from '@/components/login/LoginService'
import { useToastService } from '@/components/notify/ToastService'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { fieldIn, type FormName } from './accountForms'

const log = logger('AccountChangeService')

/** ms to wait after a form is saved, so that changes of several forms are sent together. */
const GATHERING = 2500

type Fields = Record<string, string>

/** The changes of one form that wait to be sent. Saving the form again replaces them. */
interface Change {
  fields: Fields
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
  /** The last request got no answer. */
  const isUnanswered = ref(false)

  // ------------------------------------------------------------- what has changed

  /** Queues a form's changes. `password` is the member's current one, already checked, if the change needs it. */
  function save(name: FormName, fields: Fields, password?: string): void {
    changes.set(name, { fields })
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

  function plan(): void {
    hold()
    if (settings.online && (sent || waiting().length)) timer = setTimeout(send, GATHERING)
  }

  function send(): Promise<void> {
    hold()
    return (sending ??= request().finally(() => (sending = undefined)))
  }

  async function request(): Promise<void> {
    if (isWatched.value) $flash()
    sent ??= { form: gather(), changes: waiting().map(([, change]) => change) }
    try {
      await login.update(sent.form)
      accept(sent)
      // Send changes that were made meanwhile.
      plan()
    } catch (reason) {
      log.warn('Not saved:', reason)
      if (!(reason instanceof Outdated)) refuse(sent, reason)
    }
  }

  /** Waits for the running request, then sends the changes that were made meanwhile. */
  async function finish(): Promise<void> {
    await sending
    if (timer !== undefined) await send()
  }

  function accept({ form, changes: settled }: NonNullable<typeof sent>): void {
    sent = undefined
    isUnanswered.value = false
    for (const [name, change] of changes) if (settled.includes(change)) changes.delete(name)
    if (form.password) oldpass = form.password
    forgetPassword()
    if (isWatched.value) useToastService().notify('Changes saved')
    const location = `/myaccount/${login.getMember()?.id}/updated`
    useAnalyticsService().trackView({ location, title: 'My Account' })
  }

  function refuse({ form, changes: turnedDown }: NonNullable<typeof sent>, reason: unknown): void {
    const answer = isRefused(reason) && reason.reply.error
    const texts = errorText(answer).split('\n').filter(Boolean)
    if (texts.length || !form.transaction) sent = undefined
    isUnanswered.value = !texts.length
    const others = texts.filter((text) => !blame(text, turnedDown))
    if (others.length < texts.length) plan()
    if (!isWatched.value) return
    if (!settings.online) useToastService().notify('Not connected')
    else if (!texts.length) $flash.error(reason)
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

  listen('app:online', plan)
  listen('app:offline', hold)
  // The system may end a paused app at any moment.
  listen('app:paused', () => timer !== undefined && void send())
  listen('member:leaving', (unfinished) => unfinished.push(finish()))
  listen('app:active', plan)
  listen('event:logout', () => {
    hold()
    changes.clear()
    sent = oldpass = undefined
    isUnanswered.value = false
  })

  return {
    isWatched,
    /** New values by field, to show in place of the stored ones. */
    fields: computed<Fields>(() => Object.assign({}, ...[...changes.values()].map(({ fields }) => fields))),
    /** Some changes haven't been saved, and would be lost if the app ended now. */
    isStuck: computed(() => !settings.online || isUnanswered.value),
    find: (name: FormName) => changes.get(name),
    save,
    drop,
    gather,
    hold,
    plan,
  }
})
