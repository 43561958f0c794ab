import { defineStore } from 'pinia'
import { reactive, watch } from 'vue'
import { listen } from '@/app/events'
import { isUnderWay } from '@/app/once'
import { useInView } from '@/app/screen'
import { useCacheService } from '@/app/stores/CacheService'
import { openStore } from '@/app/stores/openStore'
import { ask } from '@/components/layout/popup'
import { useLoginService } from './LoginService'
import { prepareToSend, type Sent } from './prepareToSend'

interface Draft {
  /** The fields that the member has changed. */
  typed: object
  /** The last try to send this text. */
  sent?: object
}

/** Unsent texts. A member's survive a restart of the app. A visitor's don't, since nobody signs them out. */
const useDrafts = defineStore('Drafts', () => {
  const login = useLoginService()
  const cache = useCacheService()
  const store = openStore('drafts')
  const ofVisitor = new Map<string, Draft>()
  listen('event:login', () => ofVisitor.clear())
  // Like a started sign-up, a visitor's text ends at "Sign In": somebody else may use the phone next.
  listen('screen:changed', () => location.hash === '#/auth/login' && ofVisitor.clear())

  return {
    get: (key: string): Draft | undefined =>
      login.isLoggedIn() ? cache.get<Draft>(store, key) : ofVisitor.get(key),
    set(key: string, draft?: Draft): void {
      if (login.isLoggedIn()) cache.set(store, key, draft)
      else if (draft) ofVisitor.set(key, draft)
      else ofVisitor.delete(key)
    },
  }
})

/**
 * The fields of a message form. Their text stays until it is sent, the member discards it, or they sign out. `id` is the
 * form's id.
 */
export function useDraft<Form extends Record<string, string> & { message: string }>(id: string, empty: Form) {
  const drafts = useDrafts()
  const form = reactive({ ...empty }) as Form
  const isInView = useInView()
  let key = ''
  /** What the app has filled in. */
  let filled = empty

  const typed = () => Object.fromEntries(Object.entries(form).filter(([name, text]) => text !== filled[name]))

  function save(): void {
    const fields = typed()
    drafts.set(key, Object.keys(fields).length ? { ...drafts.get(key), typed: fields } : undefined)
  }
  watch(form, save)

  /** Fills in the form, and adds what the member has typed before for the same `purpose`. */
  function open(purpose: string, fields: Partial<Form>): void {
    key = `${id}/${purpose}`
    filled = { ...empty, ...fields }
    Object.assign(form, filled, drafts.get(key)?.typed)
  }

  function discard(): void {
    drafts.set(key)
    Object.assign(form, filled)
  }

  /** Asks whether to keep the text, after the member has closed the form's window. */
  async function close(): Promise<void> {
    // If another screen has opened, the member hasn't decided anything: keep the text.
    if (!isInView() || isUnderWay(id)) return
    if (!form.message) return discard()
    const closed = key
    const answer = await ask({
      title: 'Message Not Sent',
      text: 'Keep your text, so that you can finish it later?',
      choices: { discard: 'Discard', keep: 'Keep' },
      destructive: 'discard',
      preferred: 'keep',
    })
    if (answer === 'discard' && closed === key) discard()
  }

  /**
   * Returns a copy of the fields with their transaction number, or `undefined` without a connection. Call `settle` once
   * they have been sent.
   */
  async function prepare(): Promise<{ content: Sent<Form>; settle: () => void } | undefined> {
    save()
    const sentFor = key
    const text = JSON.stringify(typed())
    const before = drafts.get(sentFor)?.sent as Sent<Form> | undefined
    const content = await prepareToSend<Form>({ ...form }, before)
    if (!content) return undefined
    drafts.set(sentFor, { typed: {}, ...drafts.get(sentFor), sent: content })
    /** Forgets the text, unless the member has left the form, come back and changed it meanwhile. */
    function settle(): void {
      if (JSON.stringify(drafts.get(sentFor)?.typed) !== text) return
      drafts.set(sentFor)
      if (sentFor === key) discard()
    }
    return { content, settle }
  }

  return { form, open, close, prepare }
}
