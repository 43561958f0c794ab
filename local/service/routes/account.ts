/*
 * Answers the requests about accounts: signing in, recovering a password, reading, changing,
 * closing and registering. Handlers get the member from the router's `Ask` or find it by token,
 * change the shared `World` directly, and throw a `Refusal` for the router to turn into a reply.
 * Changes and registrations run inside `once`, under a scope and the transaction number that the
 * app sends.
 */
import { randomInt } from 'node:crypto'
import { ACCESS_DENIED } from '../envelope'
import { memberOf } from '../router'
import { Refusal, type Answer, type Ask, type Member, type Route, type World } from '../types'
import {
  endTokens,
  findToken,
  isEmail,
  issueToken,
  memberByEmail,
  newAccount,
  readAccount,
  yesOrNo,
} from '../world/accounts'
import { text } from '../world/calendar'
import { once } from '../world/once'
import { nextSale } from '../world/orders'
import { memberRecord, teamRecord, teamsOf } from '../world/records'

/**
 * All are open to the router, because it reads the token only from `a`. Handlers that need a
 * member must check for one themselves.
 */
export const routes: Route[] = [
  { method: 'POST', path: '/myaccount/recover', needs: 'open', answer: recover },
  { method: 'POST', path: '/javascript/checkauth.cgi', needs: 'open', answer: check },
  { method: 'GET', path: '/javascript/transaction.cgi', needs: 'open', answer: transactionNumber },
  { method: 'GET', path: '/scripts/myaccount.cgi', needs: 'open', answer: readSubscription },
  { method: 'POST', path: '/scripts/myaccount.cgi', needs: 'open', answer: update },
  { method: 'POST', path: '/myaccount/register', needs: 'open', answer: register },
]

/**
 * Returns a new transaction number. It is random: after a reset of the game, counting would give out numbers again
 * that the app still remembers.
 */
function transactionNumber(): Answer {
  // The upper limit is excluded, so the number has exactly eight digits.
  return { transaction: String(randomInt(10_000_000, 100_000_000)) }
}

/**
 * Takes two requests: the first sends the email and gets the id and the question, the second sends
 * that id with the answer.
 */
function recover({ params }: Ask, world: World): Answer {
  if (params.get('action') === 'answer') {
    const member = world.members.get(Number(params.get('rpmemberid')))
    const right = member && !member.deleted && sameAnswer(member.answer, params.get('answer'))
    if (!right) throw new Refusal('That is not the answer we have on file.')
    return { password: member.password }
  }
  const member = memberByEmail(world, params.get('email') ?? '')
  if (!member) throw new Refusal('We could not verify that address.')
  return { id: member.id, question: member.question }
}

function sameAnswer(held: string, given: string | null): boolean {
  // A missing answer gives `undefined`, which equals no text. " Rex " matches "rex".
  return held.toLowerCase() === given?.trim().toLowerCase()
}

/**
 * With the action "verify", this only confirms the password of the member already signed in.
 * Otherwise it signs in, or tells by an empty answer that no account has the address.
 */
function check(ask: Ask, world: World): Answer {
  const email = ask.params.get('email') ?? ''
  const password = ask.params.get('password') || null
  const member = memberByEmail(world, email)
  if (ask.params.get('action') === 'verify') {
    if (!member || member !== ask.member || member.password !== password) {
      throw new Refusal('Invalid password provided.')
    }
    return { member: memberRecord(member) }
  }
  if (!isEmail(email)) throw new Refusal('Invalid email provided.')
  if (!member) return {}
  if (password !== null && member.password !== password) throw new Refusal('The password is not correct.')
  // Only a member whose token came with the request may leave out the password.
  if (password === null && member !== ask.member) {
    throw new Refusal('A password is required for this account.')
  }
  // A member who is signed in keeps the same token; others get a new one.
  const token = member === ask.member ? ask.params.get('a') : issueToken(world, member)
  return {
    member: {
      ...memberRecord(member),
      auth: token,
      password: member.password,
      answer: member.answer,
      teams: teamsOf(world, member).map((team) => teamRecord(world, team)),
    },
  }
}

/** Returns the signed-in member. On some addresses the app sends the token in the field `authid` instead of `a`. */
function byAuthid({ params }: Ask, world: World): Member {
  const member = memberOf(params.get('authid') ?? params.get('a'), world)
  if (!member) throw new Refusal(ACCESS_DENIED)
  return member
}

function readSubscription(ask: Ask, world: World): Answer {
  const member = byAuthid(ask, world)
  // Takes `seasonpass` out of the common record, so that it appears only if the member has a pass,
  // and then with its details.
  const { seasonpass: _, ...record } = memberRecord(member)
  if (!member.pass) return { member: record }
  const { renew, expires } = member.pass
  return {
    member: {
      ...record,
      seasonpass: { active: 'Y', renew: renew ? 'Y' : 'N', expires: text(expires).slice(0, 10) },
    },
  }
}

function update(ask: Ask, world: World): Answer {
  const { params } = ask
  // Deleting the account ended the token. If the app repeats the request because the reply was lost, it must get the
  // same reply.
  if (isLeaving(params) && holder(ask, world)?.deleted) return CLOSED
  const member = byAuthid(ask, world)
  once(world, `account|${member.id}`, params.get('transaction'), () => {
    const { values, problems } = readAccount(world, params, member)
    const guarded = ['email', 'password', 'passhintquestion', 'passhintanswer', 'active']
    // The mere presence of a guarded field, even an empty one, requires the old password. All
    // checks come before the first change, so a refused request leaves the member as it was.
    if (guarded.some((name) => params.has(name)) && params.get('oldpass') !== member.password) {
      throw new Refusal('The original password is not correct.')
    }
    if (problems.length) throw new Refusal(problems.map(({ content }) => content))
    if (isLeaving(params)) close(world, member)
    else Object.assign(member, values)
    return {}
  })
  // The reply is built from the member's present state, not from what the callback returns.
  if (member.deleted) return CLOSED
  return { member: memberRecord(member), confirmation: 'Your changes have been saved.' }
}

const isLeaving = (params: URLSearchParams) => yesOrNo(params.get('active')) === 'N'

const CLOSED = { error: 'Not logged in.' }

/** Returns the member to whom the request's token belongs, even if it has ended. */
function holder({ params }: Ask, world: World): Member | undefined {
  // `memberOf` would give null here, since it rejects ended tokens and deleted members.
  const token = findToken(world, params.get('authid') ?? params.get('a'))
  return token && world.members.get(token.member)
}

/** Closes an account. The member's teams stay in their leagues and have no owner from now on. */
function close(world: World, member: Member): void {
  member.deleted = true
  const { first, last } = member
  // The teams get a copy of the owner's name, because they lose their link to the member.
  for (const team of teamsOf(world, member)) Object.assign(team, { member: null, first, last })
  endTokens(world, member)
}

function register({ params }: Ask, world: World): Answer {
  // There is no member id yet, so the email, trimmed and in lower case, forms the scope.
  const scope = `account|${params.get('email')?.trim().toLowerCase()}`
  const { member, token, sale } = once(world, scope, params.get('transaction'), () => {
    const { problems, open } = newAccount(world, params)
    if (problems.length) throw new Refusal(problems)
    const member = open()
    // Token and sale number are made inside the callback, so they belong to the same registration
    // as the member.
    return { member, token: issueToken(world, member), sale: nextSale(world) }
  })
  return { member: { ...memberRecord(member), token }, sale }
}
