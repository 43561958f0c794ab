import { useDateService } from '@/app/clock/DateService'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useCacheService, type Store } from '@/app/stores/CacheService'
import { broadcast } from './events'
import { useHttpService, type Params } from './HttpService'
import { logger } from './logger'
import { errorText, isRecord, says } from './readers'

const log = logger('Request')

export type Reply = Record<string, unknown>

/** The server refused, or couldn't be reached. Its message may be shown to the member. */
export class ServiceError extends Error {
  constructor(
    message: string,
    /** What came beside the `error`. */
    readonly reply: Reply = {},
    /** HTTP status; 0 when no reply arrived at all. */
    readonly status = 200,
  ) {
    super(message)
    this.name = 'ServiceError'
  }

  /** The server did answer: asking again won't help. */
  get refused(): boolean {
    return this.status >= 200 && this.status < 300
  }
}

/** The answer came after the question had lost its point: another member, another team. Show nothing. */
export class Outdated extends Error {
  constructor() {
    super('Outdated.')
    this.name = 'Outdated'
  }
}

export interface Exchange {
  url: string
  action?: 'GET' | 'POST'
  data?: Params
  /** Error phrases that mean "there is nothing" rather than a failure; or any error does. */
  nothing?: string[] | 'any'
  /** Text of the failure when the server answers with an empty body; false where that is a success. */
  missing?: string | false
  /** Text of the failure when the server can't be reached. */
  unreachable?: string
  /** Anybody gets this answer, so it counts after a sign-in or sign-out too. */
  open?: boolean
  /** The answer counts only while this holds: the team is still the selected one ... */
  counts?(): boolean
  /** Ends the request with the visit that it was made for. Not for what buys, sends or changes something. */
  signal?: AbortSignal
}

/**
 * One request and what every reply is read for: the server's time, a notice to everybody, the counts of
 * the message board, an error. Resolves with the reply; rejects with `ServiceError` or `Outdated`.
 */
export async function exchange(question: Exchange): Promise<Reply> {
  const settings = useSettingsService()
  const asker = settings.get('authid')
  const outdated = () =>
    question.signal?.aborted ||
    (!question.open && settings.get('authid') !== asker) ||
    question.counts?.() === false

  const wasOnline = settings.online
  const { action = 'GET', url, data, signal } = question
  const { status, body, ok } = await useHttpService().call(action, url, data, undefined, signal)
  // A page in place of data comes from a hotel's network, or from a site that is being worked on.
  const answered = ok && (typeof body === 'object' || body === '')

  // One that was on its way when the phone lost its connection proves nothing.
  if (answered && !wasOnline) settings.sawConnection()
  const reply: Reply = isRecord(body) ? { ...body } : {}
  if (answered && reply.current) useDateService().set(reply.current as string)
  delete reply.current
  if (outdated()) throw new Outdated()
  if (!answered) {
    log.warn(`No answer from ${new URL(url).pathname}: status ${status}${ok ? ', not data' : ''}`)
    const text = question.unreachable ?? 'Cannot access. Check network connection.'
    throw new ServiceError(text, reply, ok ? 0 : status)
  }

  if (reply.announcement) broadcast('reply:announcement', reply.announcement)
  delete reply.announcement
  const { missing = 'No data provided.', nothing = [] } = question
  if (!body && missing !== false) throw new ServiceError(missing)

  const error = errorText(reply.error)
  if (error && nothing !== 'any' && !says(error, nothing)) {
    if (!question.open && says(error, ['access denied'])) broadcast('reply:denied')
    throw new ServiceError(error, reply)
  }
  delete reply.error
  if (isRecord(reply.messages) && 'unread' in reply.messages) broadcast('reply:messages', reply.messages)
  return Array.isArray(body) ? { list: body } : reply
}

interface Question<T> extends Exchange {
  /** Where the answer is kept, and under which key. One request for a key is under way at a time. */
  store: Store | undefined
  key: string
  /** Ask the server although the stored copy is still fresh, and though the phone says it is offline. */
  force?: boolean
  /** Who forces wants to know how things are now: no answer to a question that was asked before. */
  anew?: boolean
  /** Text of the failure without a connection and without a stored copy. */
  offline?: string
  /** Throws when the member may not ask. Runs before a stored copy or a running request is shared. */
  check?(): void
  /** Turns the reply into the record that the rest of the app trusts. */
  read(reply: Reply): T
  /** Lifetime of the stored copy in ms; without it the store's own. */
  maxAge?(record: T): number | undefined
}

const running = new Map<string, Promise<unknown>>()

/** One request for the same thing is under way at a time: who asks meanwhile shares its answer. */
export function share<T>(id: string, request: () => Promise<T>): Promise<T> {
  const shared = running.get(id) as Promise<T> | undefined
  if (shared) return shared
  const answer = request().finally(() => running.delete(id))
  running.set(id, answer)
  return answer
}

/** The stored copy while it is fresh, else the server's answer, else the stored copy whatever its age. */
export async function ask<T>(question: Question<T>): Promise<T> {
  question.check?.()
  const cache = useCacheService()
  const settings = useSettingsService()
  const { store, key } = question
  const stored = () => cache.get(store, key) as T | undefined

  if (!question.force && !cache.isExpired(store, key)) {
    const copy = stored()
    if (copy !== undefined) return copy
  }
  if (!settings.online && !question.force) {
    const copy = stored()
    if (copy !== undefined) return copy
    throw new ServiceError(question.offline ?? 'Not connected.', {}, 0)
  }

  const id = [
    store?.name,
    key,
    !question.open && settings.get('authid'),
    question.anew && question.force,
  ].join('|')
  return share(id, async () => {
    try {
      const record = question.read(await exchange(question))
      const maxAge = question.maxAge?.(record)
      cache.set(store, key, record, maxAge === undefined ? undefined : { maxAge })
      return record
    } catch (error) {
      const copy = error instanceof ServiceError && !error.refused ? stored() : undefined
      if (copy !== undefined) return copy
      throw error
    }
  })
}
