import { listen } from '@/app/events'
import type { Params } from '@/app/HttpService'
import { isPresent } from '@/app/present'
import { isRecord, sameId } from '@/app/readers'
import { exchange, isRefused, isUnreachable, ServiceError, type Reply } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { requestOrigin } from '@/components/general/requestOrigin'
import type { Member, Subscription } from './memberRecord'
import { readSeasonPass } from './readMember'

interface Account {
  getMember(): Member | undefined
  reload(): Promise<Member>
  updateMember(data: Record<string, unknown>, signedUp?: boolean): void
  save(): void
  hasExpired(): boolean
}

const UNREACHABLE = 'Cannot access. Check network connection.'

/** All requests about an account except the sign-in. */
export function createAccountRequests({ getMember, reload, updateMember, save, hasExpired }: Account) {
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

  /** Wrong answers to the security question since the last right one. The server allows only a few. */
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

  /** Returns the account's password. Use it only to sign in: never show, store or log it. */
  async function checkAnswer(
    form: { answer: string; memberid: string | number },
    signal?: AbortSignal,
  ): Promise<{ password: string }> {
    checkOnline()
    const question = { answer: form.answer, rpmemberid: form.memberid, action: 'answer', tries: tries + 1 }
    const { password } = await recover(question, signal).catch((reason) => {
      if (isRefused(reason)) tries++
      throw reason
    })
    if (!password) throw new Error('Invalid data provided.')
    tries = 0
    return { password: String(password) }
  }

  // ------------------------------------------------------------- checks of the account

  /** The server finds the account by its e-mail address. The member may have changed that on another device. */
  async function checkAccount(data: Params, member?: Member): Promise<Reply> {
    const { email } = member ?? (await reload())
    return post('/javascript/checkauth.cgi', { source: settings.source, email, ...data })
  }

  /** The account's record with its password. Never store or log it. */
  async function getAuth(): Promise<Record<string, unknown>> {
    const held = signedIn()
    checkOnline()
    // A payment has just loaded the member, so it needn't wait for that again.
    const present = isPresent(held.lastChecked) ? held : undefined
    const { member } = await checkAccount({ password: held.password }, present).catch((reason): Reply => {
      if (isRefused(reason)) return {}
      throw reason
    })
    if (!isRecord(member)) throw new Error('Could not sign in.')
    return member
  }

  /** Rejects if this isn't the member's password. */
  async function checkAuth(password: string): Promise<Record<string, unknown>> {
    const { id } = signedIn()
    if (!password) throw new Error('No password provided.')
    checkOnline()
    const { member } = await checkAccount({ action: 'verify', password })
    if (!isRecord(member) || !sameId(member.id, id)) throw new Error('Invalid password provided.')
    return member
  }

  // ------------------------------------------------------------- changes

  /** A number for the next order or change. The server carries out a request with the same number only once. */
  async function getTransaction(): Promise<{ transaction?: string }> {
    const url = `${settings.sslUrl}/javascript/transaction.cgi`
    const data = { source: settings.source, _: Date.now() }
    const { transaction } = await exchange({ url, data, unreachable: UNREACHABLE })
    return transaction ? { transaction: String(transaction) } : {}
  }

  /**
   * Sends all fields of the form, even those that equal the member's record, because the record may be out of date. The
   * form keeps its transaction number, so a repeat after a lost reply changes nothing more.
   */
  async function update(form: Record<string, unknown>): Promise<Reply> {
    checkOnline()
    const { token } = signedIn()
    if (!token) throw new Error('Not logged in.')
    if (!form.transaction) {
      const number = await getTransaction().catch((reason) => {
        throw reason instanceof ServiceError ? new Error('Cannot update. Check network connection.') : reason
      })
      Object.assign(form, number)
    }
    const reply = await exchange({
      action: 'POST',
      url: `${settings.sslUrl}/scripts/myaccount.cgi`,
      data: { ...form, action: 'update', redirect: 'no', authid: token },
      // After a deletion the server answers "not logged in", since the account no longer exists.
      emptyIf: form.active === 'N' ? ['not logged in'] : [],
      unreachable: 'Cannot save changes.',
    })
    if (isRecord(reply.member)) updateMember(reply.member)
    return reply
  }

  /** Answers from the member's record while that is fresh, unless `force` is set. */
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
      const failed = isUnreachable(reason)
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

  /** Opens an account without a team, and signs the new member in. */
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
