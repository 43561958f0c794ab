import { listen } from '@/app/events'
import type { Params } from '@/app/HttpService'
import { isRecord, sameId } from '@/app/readers'
import { exchange, ServiceError, type Reply } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { requestOrigin } from '@/components/general/requestOrigin'
import { changedFields } from './changedFields'
import type { Member, Subscription } from './memberRecord'
import { readSeasonPass } from './readMember'

interface Account {
  getMember(): Member | undefined
  updateMember(data: Record<string, unknown>, signedUp?: boolean): void
  save(): void
  hasExpired(): boolean
}

const UNREACHABLE = 'Cannot access. Check network connection.'

/** What an account can ask of the server besides its sign-in. */
export function createAccountRequests({ getMember, updateMember, save, hasExpired }: Account) {
  const settings = useSettingsService()

  const post = (path: string, data: Params, signal?: AbortSignal) =>
    exchange({ action: 'POST', url: settings.sslUrl + path, data, signal, unreachable: 'Connection failed.' })

  function checkOnline(): void {
    if (!settings.online) throw new ServiceError('Not connected.', {}, 0)
  }

  function signedIn(): Member {
    const member = getMember()
    if (!member?.id) throw new Error('Not logged in.')
    return member
  }

  // ------------------------------------------------------------- a forgotten password

  /** Answers since the last right one: the server allows only so many. */
  let tries = 0
  listen('event:login', () => (tries = 0))

  const recover = (data: Params, signal?: AbortSignal) =>
    post('/myaccount/recover', { game: useGameService().getDetails().id, ...data }, signal)

  async function getQuestion(
    { email }: { email: string },
    signal?: AbortSignal,
  ): Promise<{ id: string | number; question: string }> {
    checkOnline()
    const { id, question } = await recover({ email, action: 'hint' }, signal)
    if (!question) throw new Error('Invalid data provided.')
    return { id, question } as { id: string | number; question: string }
  }

  /** The account's password: to sign in with, never to show, keep or log. */
  async function checkAnswer(
    form: { answer: string; memberid: string | number },
    signal?: AbortSignal,
  ): Promise<{ password: string }> {
    checkOnline()
    const question = { answer: form.answer, rpmemberid: form.memberid, action: 'answer', tries: tries + 1 }
    const { password } = await recover(question, signal).catch((reason) => {
      if (reason instanceof ServiceError && reason.refused) tries++
      throw reason
    })
    if (!password) throw new Error('Invalid data provided.')
    tries = 0
    return { password: String(password) }
  }

  // ------------------------------------------------------------- checks of the account

  const checkAccount = (data: Params) =>
    post('/javascript/checkauth.cgi', { source: settings.source, email: signedIn().email, ...data })

  /** The account as the web site signs it in, password included: never keep or log it. */
  async function getAuth(): Promise<Record<string, unknown>> {
    const { password } = signedIn()
    checkOnline()
    const { member } = await checkAccount({ password }).catch((reason): Reply => {
      if (reason instanceof ServiceError && reason.refused) return {}
      throw reason
    })
    if (!isRecord(member)) throw new Error('Could not sign in.')
    return member
  }

  /** Is this the member's password? Rejects when it isn't. */
  async function checkAuth(password: string): Promise<Record<string, unknown>> {
    const { id } = signedIn()
    if (!password?.trim()) throw new Error('No password provided.')
    checkOnline()
    const { member } = await checkAccount({ action: 'verify', password: password.trim() })
    if (!isRecord(member) || !sameId(member.id, id)) throw new Error('Invalid password provided.')
    return member
  }

  // ------------------------------------------------------------- changes

  /** A number for the next order or change: however often it arrives, it counts once. */
  async function getTransaction(): Promise<{ transaction?: string }> {
    const url = `${settings.sslUrl}/javascript/transaction.cgi`
    const data = { source: settings.source, _: Date.now() }
    const { transaction } = await exchange({ url, data, unreachable: UNREACHABLE })
    return transaction ? { transaction: String(transaction) } : {}
  }

  /**
   * Sends what of the form differs from the record; nothing when nothing does. The form keeps its number: sent again
   * after a lost reply, it counts once.
   */
  async function update(form: Record<string, unknown>): Promise<Reply | undefined> {
    const member = getMember()
    const changes = changedFields(form, member ?? {})
    checkOnline()
    if (!Object.keys(changes).some((name) => name !== 'oldpass')) return undefined
    if (!member?.token) throw new Error('Not logged in.')
    if (!form.transaction) {
      const number = await getTransaction().catch((reason) => {
        throw reason instanceof ServiceError ? new Error('Cannot update. Check network connection.') : reason
      })
      Object.assign(form, number)
    }
    const reply = await exchange({
      action: 'POST',
      url: `${settings.sslUrl}/scripts/myaccount.cgi`,
      data: {
        ...changes,
        action: 'update',
        redirect: 'no',
        authid: member.token,
        transaction: form.transaction,
      },
      // A deleted account is no longer signed in: that is the answer to its deletion.
      nothing: changes.active === 'N' ? ['not logged in'] : [],
      missing: 'Unknown error.',
      unreachable: 'Cannot save changes.',
    })
    if (isRecord(reply.member)) updateMember(reply.member)
    return reply
  }

  /** Also kept by the member's record, while that is fresh. */
  async function getSubscriptions(force = false): Promise<Subscription[] | undefined> {
    const member = getMember()
    if (!member?.token) throw new Error('Not logged in.')
    if (member.subscription && !force && !hasExpired()) return member.subscription
    const url = `${settings.sslUrl}/scripts/myaccount.cgi`
    const data = { authid: member.token, ...(force && { _: Date.now() }) }
    try {
      const reply = await exchange({ url, data, unreachable: UNREACHABLE })
      if (isRecord(reply.member) && isRecord(reply.member.seasonpass)) takeSeasonPass(reply.member.seasonpass)
    } catch (reason) {
      const failed = reason instanceof ServiceError && !reason.refused
      if (!failed || !member.subscription) throw reason
    }
    return member.subscription
  }

  function takeSeasonPass(data: Record<string, unknown>): void {
    const member = signedIn()
    const pass = readSeasonPass(data)
    const held = member.subscription?.find(({ name }) => name === pass.name)
    if (held) Object.assign(held, pass)
    else (member.subscription ??= []).push(pass)
    save()
  }

  /** Opens an account without a team, and signs it in. */
  async function register(form: Record<string, unknown>): Promise<Reply> {
    checkOnline()
    const fields = Object.fromEntries(Object.entries(form).filter(([name]) => /^\w+$/.test(name)))
    const reply = await exchange({
      action: 'POST',
      url: `${settings.sslUrl}/myaccount/register/`,
      data: { ...fields, game: 'X', action: 'confirm', source: settings.source, ...requestOrigin() },
      unreachable: UNREACHABLE,
    })
    if (isRecord(reply.member)) updateMember(reply.member, true)
    if (!reply.sale) throw new Error('Unknown error.')
    return reply
  }

  return {
    getQuestion,
    checkAnswer,
    getAuth,
    checkAuth,
    getTransaction,
    update,
    getSubscriptions,
    register,
  }
}
