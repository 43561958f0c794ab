import { products } from '../data/catalogue'
import { escape, page } from '../pages/html'
import { memberOf, teamOf } from '../router'
import type { Answer, Ask, Member, Route, Team, World } from '../types'
import { Refusal } from '../types'
import { issueToken, memberByEmail } from '../world/accounts'
import { line, settle } from '../world/orders'
import { teamsOf } from '../world/records'

/** Pages that a browser opens. Most share their path with data, which is asked for with `l` "json". */

const GAME = '/golf/razevivez'

export const routes: Route[] = [
  { method: 'POST', path: '/scripts/authenticate.cgi', needs: 'open', when: isPopup, answer: signIn },
  { method: 'GET', path: '/mobile', needs: 'open', answer: newVersion },
  ...shop(`${GAME}/team/:team/trades`, 'Buy trades', ['10']),
  ...shop(`${GAME}/team/:team/upgrade`, 'Upgrade your team', ['100127', '14', '10']),
  { method: 'GET', path: '/scripts/upgrade.cgi', needs: 'open', answer: chooseTeam },
  { method: 'GET', path: `${GAME}/*`, needs: 'open', when: isPlainVisit, answer: plain },
]

/** Where neither an address nor a file of the app claims the path. */
export const lastResort: Route[] = [
  { method: 'GET', path: '/*', needs: 'open', when: isVisit, answer: plain },
]

function isVisit({ params, headers }: Ask): boolean {
  return params.get('l') !== 'json' && !!headers.accept?.includes('text/html')
}

/** Articles make pages of their own. */
function isPlainVisit(ask: Ask): boolean {
  return isVisit(ask) && !ask.path.startsWith(`${GAME}/news/`)
}

function plain({ path }: Ask): Answer {
  const name = path.split('/').at(-1)!.replace(/\W+/g, ' ').trim()
  return {
    raw: page(name ? name[0]!.toUpperCase() + name.slice(1) : 'QOR Golf', '<p>You can close this page.</p>'),
  }
}

function newVersion(): Answer {
  const content = '<p>Version 23.09.01 brings quicker live scores.</p><button>Install</button>'
  return { raw: page('A new version is ready', content) }
}

// ---------------------------------------------------------------- who is there

const COOKIE = 'qorauth'

function isPopup({ params }: Ask): boolean {
  return params.get('l') === 'popup'
}

/** The app does this out of sight, so that the page it opens next knows the member. */
function signIn({ params }: Ask, world: World): Answer {
  const member = memberByEmail(world, params.get('email') ?? '')
  const next = params.get('r') ?? ''
  if (!member || member.password !== params.get('password')) {
    return { raw: page('Sign in', `<p class="note">That did not work.</p>${signInForm(next)}`) }
  }
  // A path of this site and nothing else: "//" would lead to another one.
  const link = /^\/(?!\/)/.test(next) ? `<p><a href="${escape(next)}">Continue</a></p>` : ''
  return {
    raw: page('You are signed in', link),
    headers: { 'Set-Cookie': `${COOKIE}=${issueToken(world, member)}; Path=/; HttpOnly; SameSite=Lax` },
  }
}

function signInForm(next: string): string {
  return `<form method="post" action="/scripts/authenticate.cgi">
<label>Email <input name="email" type="email" required></label>
<label>Password <input name="password" type="password" required></label>
<input type="hidden" name="l" value="popup"><input type="hidden" name="r" value="${escape(next)}">
<button>Sign in</button>
</form>`
}

function visitor({ member, headers }: Ask, world: World): Member | null {
  const cookie = headers.cookie?.split('; ').find((pair) => pair.startsWith(`${COOKIE}=`))
  return member ?? memberOf(cookie?.slice(COOKIE.length + 1) ?? null, world)
}

// ---------------------------------------------------------------- shop

/** A page with a button for each product; pressing one buys it. */
function shop(path: string, title: string, ids: string[]): Route[] {
  const items = ids.map((id) => products.find((product) => product.id === id)!)

  const withTeam = (answer: (ask: Ask, team: Team, member: Member, world: World) => string) => ({
    needs: 'open' as const,
    when: isVisit,
    answer: (ask: Ask, world: World): Answer => {
      const member = visitor(ask, world)
      const team = teamOf(member, ask.parts.team!, world)
      if (!member) return { raw: page('Sign in', signInForm(ask.path)) }
      if (!team) return { raw: page('Not your team', '<p>This team belongs to somebody else.</p>') }
      return { raw: answer(ask, team, member, world) }
    },
  })

  const offer = withTeam((ask, team) => {
    const buttons = items.map(
      ({ id, name, price }) => `<form method="post">
<input type="hidden" name="a" value="${escape(ask.params.get('a') ?? '')}">
<button name="item" value="${id}">${escape(name)}, $${price}</button></form>`,
    )
    return page(title, `<p>For <b>${escape(team.name)}</b>.</p>${buttons.join('\n')}`)
  })

  const buy = withTeam((ask, team, member, world) => {
    const product = items.find(({ id }) => id === ask.params.get('item'))
    if (!product) return page(title, '<p>We do not sell this here.</p>')
    try {
      const { confirmation } = settle(world, { member, team, lines: [line(product)], params: CARD })
      return page('Thank you', `<p>Your confirmation is ${confirmation}. You can close this page.</p>`)
    } catch (refused) {
      if (refused instanceof Refusal) return page(title, `<p class="note">${escape(refused.message)}</p>`)
      throw refused
    }
  })

  return [
    { method: 'GET', path, ...offer },
    { method: 'POST', path, ...buy },
  ]
}

/** The card that the web site has on file for everybody. */
const CARD = new URLSearchParams({
  creditcardnumber: '4000000000000002',
  creditcardexp: '1239',
  creditcardverif: '111',
})

function chooseTeam(ask: Ask, world: World): Answer {
  const member = visitor(ask, world)
  if (!member) return { raw: page('Sign in', signInForm(ask.path)) }
  const token = ask.params.get('a')
  const links = teamsOf(world, member).map(({ id, name }) => {
    const query = token ? `?a=${encodeURIComponent(token)}` : ''
    return `<p><a href="${GAME}/team/${id}/upgrade/${query}">${escape(name)}</a></p>`
  })
  return { raw: page('Upgrade a team', links.join('')) }
}
