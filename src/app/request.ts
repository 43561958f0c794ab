import { useDateService } from '@/app/clock/DateService'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useCacheService, type Store } from '@/app/stores/CacheService'
import { broadcast } from './events'
import { useHttpService, type Params } from './HttpService'
import { logger } from './logger'
import { errorText, isRecord, says } from './readers'

const log = logger('Request')

export type Reply = Record<string, unknown>

/** The server refused the request or couldn't be reached. The message may be shown to the member. */
export class ServiceError extends Error {
  constructor(
    message: string,
    /** The other fields of the reply. */
    readonly reply: Reply = {},
    /** HTTP status, or 0 when no reply arrived. */
    readonly status = 200,
  ) {
    super(message)
    this.name = 'ServiceError'
  }
}

const isAnswer = ({ status }: ServiceError) => status >= 200 && status < 300

/**
 * True if the server has answered with an error. After any other failure nobody knows whether it has carried out the
 * request.
 */
export const isRefused = (reason: unknown): reason is ServiceError =>
  reason instanceof ServiceError && isAnswer(reason)

/** True if no answer arrived, or if the server has failed. Asking again later may help. */
export const isUnreachable = (reason: unknown): boolean => reason instanceof ServiceError && !isAnswer(reason)

/** The member or team has changed since the request was sent. Don't show the answer. */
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
  /** Error texts that mean "there is no data" rather than a failure. "any": every error means that. */
  emptyIf?: string[] | 'any'
  /** True if an empty reply means success. Otherwise it counts as no answer. */
  mayBeEmpty?: boolean
  /** Error text when no answer arrives. */
  unreachable?: string
  /** The answer is the same for everybody, so it stays valid after a sign-in or sign-out. */
  isPublic?: boolean
  /**
   * Return false when the answer is no longer wanted, for example because another team was selected. It is then
   * dropped.
   */
  isWanted?(): boolean
  /**
   * Aborts the request when the member leaves the screen. Don't use it for requests that buy, send or change
   * something.
   */
  signal?: AbortSignal
}

/**
 * Sends one request and handles the parts that every reply may have: the server's time, an announcement, message
 * counts, an error. Resolves with the reply; rejects with `ServiceError` or `Outdated`.
 */
export async function exchange(question: Exchange): Promise<Reply> {
  const sent = Date.now()
  try {
    const reply = await send(question)
    broadcast('request:answered', sent)
    return reply
  } catch (reason) {
    // Screens tell by themselves that a team has no access.
    const isDenied = says(`${reason}`, ['access denied', 'permission denied'])
    if (reason instanceof ServiceError && !isDenied) broadcast('request:failed')
    throw reason
  }
}

async function send(question: Exchange): Promise<Reply> {
  const settings = useSettingsService()
  // Without the token the server would deny access to a signed-in member.
  if (!question.isPublic && !settings.isTokenKnown()) await settings.findToken()
  const asker = settings.get('authid')
  const outdated = () =>
    question.signal?.aborted ||
    (!question.isPublic && settings.get('authid') !== asker) ||
    question.isWanted?.() === false

  const wasOnline = settings.online
  const { action = 'GET', url, data, signal } = question
  const asked = Date.now()
  const { status, body, ok } = await useHttpService().call(action, url, data, undefined, signal)
  // A web page instead of data comes from a hotel's Wi-Fi or from a site under maintenance, and an empty reply from a
  // server that has failed on the way. Treat both as no answer.
  const answered = ok && (body ? typeof body === 'object' : question.mayBeEmpty)

  // If the connection was lost after the request was sent, its reply doesn't prove that we are online again.
  if (answered && !wasOnline) settings.sawConnection()
  const reply: Reply = isRecord(body) ? { ...body } : {}
  if (answered && reply.current) useDateService().set(reply.current as string, asked)
  delete reply.current
  if (outdated()) throw new Outdated()
  if (!answered) {
    log.warn(`No answer from ${new URL(url).pathname}: status ${status}${ok ? ', not data' : ''}`)
    const text = question.unreachable ?? 'Cannot access. Check network connection.'
    throw new ServiceError(text, reply, ok ? 0 : status)
  }

  if (reply.announcement) broadcast('reply:announcement', reply.announcement)
  delete reply.announcement
  const { emptyIf = [] } = question
  const error = errorText(reply.error)
  if (error && emptyIf !== 'any' && !says(error, emptyIf)) {
    if (!question.isPublic && says(error, ['access denied'])) broadcast('reply:denied')
    throw new ServiceError(error, reply)
  }
  delete reply.error
  if (isRecord(reply.messages) && 'unread' in reply.messages) broadcast('reply:messages', reply.messages)
  return Array.isArray(body) ? { list: body } : reply
}

/** Whether a question goes to the server: see `force` in `Question`. */
export type Renewal = boolean | 'certain'

interface Question<T> extends Exchange {
  /** Cache store and key for the answer. Only one request per key runs at a time. */
  store: Store | undefined
  key: string
  /**
   * Ask the server even if the cached copy is fresh and the phone says that it is offline. "certain" is for payments: if
   * the server can't be reached, it rejects instead of returning the old copy.
   */
  force?: Renewal
  /** With `force`: don't share the answer of a request that is already running. */
  anew?: boolean
  /** Error text when there is neither a connection nor a cached copy. */
  offline?: string
  /**
   * Throws when the member has no access. It runs first, so that they don't get a cached copy or another request's
   * answer either.
   */
  check?(): void
  /** Turns the reply into a typed record. */
  read(reply: Reply): T
  /** How long the copy stays fresh, in ms. Defaults to the store's own lifetime. */
  maxAge?(record: T): number | undefined
}

const running = new Map<string, Promise<unknown>>()

/** Runs only one request per id at a time. Callers that come meanwhile share its answer. */
export function share<T>(id: string, request: () => Promise<T>): Promise<T> {
  const shared = running.get(id) as Promise<T> | undefined
  if (shared) return shared
  const answer = request().finally(() => running.delete(id))
  running.set(id, answer)
  return answer
}

/** Returns the cached copy while it is fresh. Otherwise asks the server, and returns the old copy if that fails. */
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

  const isCertain = question.force === 'certain'
  const id = [
    store?.name,
    key,
    !question.isPublic && settings.get('authid'),
    question.anew && question.force,
    isCertain,
  ].join('|')
  return share(id, async () => {
    try {
      const record = question.read(await exchange(question))
      const maxAge = question.maxAge?.(record)
      cache.set(store, key, record, maxAge === undefined ? undefined : { maxAge })
      return record
    } catch (error) {
      const copy = isUnreachable(error) && !isCertain ? stored() : undefined
      if (copy !== undefined) return copy
      throw error
    }
  })
}
