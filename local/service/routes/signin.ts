/*
 * Signs members in and out. A sign-in by password and one by token both end in account, which
 * refuses a missing member or returns the member with a token and their teams.
 */
import { Refusal, type Answer, type Ask, type Member, type Route, type World } from '../types'
import { findToken, issueToken, memberByEmail } from '../world/accounts'
import { memberRecord, teamRecord, teamsOf } from '../world/records'

export const routes: Route[] = [
  {
    method: 'POST',
    path: '/scripts/authenticate.cgi',
    needs: 'open',
    when: (ask) => ask.params.get('action') === 'logout',
    answer: signOut,
  },
  { method: 'POST', path: '/scripts/authenticate.cgi', needs: 'open', answer: signIn },
]

/**
 * Signs a member in by e-mail address and password. Without an e-mail address, returns the member to whom the
 * request's token belongs.
 */
function signIn(ask: Ask, world: World): Answer {
  const email = ask.params.get('email')
  // The request's token is handed on, so the member keeps it and no new one is issued.
  if (email === null) return account(ask.member, ask.params.get('a') ?? '', world)
  const member = memberByEmail(world, email)
  // For an unknown address the left side is undefined, while a missing password is null, so the
  // strict comparison fails. An unknown address and a wrong password get the same refusal.
  const right = member?.password === ask.params.get('password')
  return account(right ? member : null, '', world)
}

function account(member: Member | null | undefined, token: string, world: World): Answer {
  if (!member) throw new Refusal('Login Failure')
  return {
    announcement: world.announcement,
    member: { ...memberRecord(member), token: token || issueToken(world, member) },
    teams: teamsOf(world, member).map((team) => teamRecord(world, team)),
  }
}

function signOut(ask: Ask, world: World): Answer {
  const token = findToken(world, ask.params.get('a'))
  if (token) token.ended = true
  return { message: 'You are signed out.' }
}
