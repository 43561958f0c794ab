import { escape, page } from '../pages/html'
import { memberOf } from '../router'
import type { Answer, Ask, Member, Route, World } from '../types'
import { issueToken, memberByEmail } from '../world/accounts'

/** Web pages for browsers. Most have the same path as data for the app, which marks its requests with `l=json`. */

export const GAME = '/golf/razevivez'

export const routes: Route[] = [
  { method: 'POST', path: '/scripts/authenticate.cgi', needs: 'open', when: isPopup, answer: signIn },
  { method: 'GET', path: '/mobile', needs: 'open', answer: newVersion },
  { method: 'GET', path: `${GAME}/*`, needs: 'open', when: isPlainVisit, answer: plain },
]

/** These routes answer if no other route and no file of the app matches. */
export const lastResort: Route[] = [
  { method: 'GET', path: '/*', needs: 'open', when: isVisit, answer: plain },
]

/** True if a browser asks for a web page. False if the app asks for data at the same path. */
export function asksForPage({ params }: Ask): boolean {
  return params.get('l') !== 'json'
}

/** True if a browser opens a web page, and doesn't load a picture or script. */
function isVisit(ask: Ask): boolean {
  return asksForPage(ask) && !!ask.headers.accept?.includes('text/html')
}

/** True if a browser opens a web page that isn't a news article. Articles have their own pages. */
function isPlainVisit(ask: Ask): boolean {
  return isVisit(ask) && !ask.path.startsWith(`${GAME}/news/`)
}

function plain({ path }: Ask): Answer {
  const name = path.split('/').at(-1)!.replace(/\W+/g, ' ').trim()
  const title = name ? name[0]!.toUpperCase() + name.slice(1) : 'QOR Golf'
  return { raw: page(title, '<p>You can close this page.</p>') }
}

function newVersion(): Answer {
  const content = '<p>Version 23.09.01 brings quicker live scores.</p><button>Install</button>'
  return { raw: page('A new version is ready', content) }
}

// ---------------------------------------------------------------- the signed-in member

const COOKIE = 'qorauth'

function isPopup({ params }: Ask): boolean {
  return params.get('l') === 'popup'
}

/**
 * Signs the member in with a cookie. The app opens this page in a hidden window, so that the next page knows the
 * member.
 */
function signIn({ params }: Ask, world: World): Answer {
  const member = memberByEmail(world, params.get('email') ?? '')
  const next = params.get('r') ?? ''
  if (!member || member.password !== params.get('password')) {
    return { raw: signInPage(next, 'Wrong email or password.') }
  }
  // Link only to paths of this web site. A path that begins with "//" would lead to another one.
  const link = /^\/(?!\/)/.test(next) ? `<p><a href="${escape(next)}">Continue</a></p>` : ''
  return {
    raw: page('You are signed in', link),
    headers: { 'Set-Cookie': `${COOKIE}=${issueToken(world, member)}; Path=/; HttpOnly; SameSite=Lax` },
  }
}

export function signInPage(next: string, problem = ''): string {
  return page(
    'Sign in',
    `${problem && `<p class="note">${problem}</p>`}
<form method="post" action="/scripts/authenticate.cgi">
<label>Email <input name="email" type="email" autocomplete="username" required></label>
<label>Password <input name="password" type="password" autocomplete="current-password" required></label>
<input type="hidden" name="l" value="popup"><input type="hidden" name="r" value="${escape(next)}">
<button>Sign in</button>
</form>`,
  )
}

/**
 * Returns the member who opens the page. They are known by the token in the address, or by the cookie from an earlier
 * sign-in.
 */
export function visitor({ member, headers }: Ask, world: World): Member | null {
  const cookie = headers.cookie?.split('; ').find((pair) => pair.startsWith(`${COOKIE}=`))
  return member ?? memberOf(cookie?.slice(COOKIE.length + 1) ?? null, world)
}
