/*
 * Sells teams, trades and upgrades on HTML pages. For each page, counter builds a GET route that
 * shows the offer and a POST route that handles the tap on a button. Both first look for the
 * visitor and then call the page's own function. Trades and upgrades go straight to settle, while
 * a new team goes through register and so follows the same rules as a sign-up.
 */
import { products } from '../data/catalogue'
import { escape, page } from '../pages/html'
import { teamOf } from '../router'
import { Refusal, type Answer, type Ask, type Member, type Route, type World } from '../types'
import { line, settle } from '../world/orders'
import { teamsOf } from '../world/records'
import { asksForPage, GAME, signInPage, visitor } from './pages'
import { register } from './registration'

/** The shop on the game's web site. The app sends members there to buy what it can't sell. */
export const routes: Route[] = [
  ...counter(`${GAME}/register`, 'Add a team', { offer: teamForm, buy: addTeam }),
  ...counter(`${GAME}/team/:team/trades`, 'Buy trades', forTeam(['10'])),
  ...counter(`${GAME}/team/:team/upgrade`, 'Upgrade your team', forTeam(['100127', '14', '10'])),
  ...counter('/scripts/upgrade.cgi', 'Upgrade a team', { offer: chooseTeam, buy: chooseTeam }),
]

/**
 * A page of the shop on the web site. `offer` returns what is for sale, `buy` what happens after a tap on a button.
 * Both return markup.
 */
interface Counter {
  offer: Serve
  buy: Serve
}

type Serve = (ask: Ask, member: Member, world: World) => string

/**
 * Wraps both functions of a page in the same steps. Without a signed-in visitor, the sign-in page
 * for this path appears instead, also after a POST.
 */
function counter(path: string, title: string, { offer, buy }: Counter): Route[] {
  const served =
    (serve: Serve) =>
    (ask: Ask, world: World): Answer => {
      const member = visitor(ask, world)
      if (!member) return { raw: signInPage(ask.path) }
      try {
        return { raw: page(title, serve(ask, member, world)) }
      } catch (refused) {
        // Only a Refusal is meant for the member and becomes a note on the page. Other errors are
        // passed on.
        if (!(refused instanceof Refusal)) throw refused
        return { raw: page(title, `<p class="note">${escape(refused.message)}</p>`) }
      }
    }
  return [
    { method: 'GET', path, needs: 'open', when: asksForPage, answer: served(offer) },
    { method: 'POST', path, needs: 'open', when: asksForPage, answer: served(buy) },
  ]
}

/** The payment card that the web site has saved for every member. */
const CARD = { creditcardnumber: '4000000000000002', creditcardexp: '1239', creditcardverif: '111' }

function forTeam(ids: string[]): Counter {
  // The products are looked up once, when the routes are built, so each ID must exist in the
  // catalogue.
  const items = ids.map((id) => products.find((product) => product.id === id)!)
  return {
    offer: (ask, member, world) => {
      const buttons = items.map(({ id, name, price }) =>
        form(ask, `<button name="item" value="${id}">${escape(name)}, $${price}</button>`),
      )
      return `<p>For <b>${escape(teamIn(ask, member, world).name)}</b>.</p>${buttons.join('')}`
    },
    buy: (ask, member, world) => {
      const team = teamIn(ask, member, world)
      // The search covers only the items of this page, so a request can't buy another product by
      // sending its ID.
      const product = items.find(({ id }) => id === ask.params.get('item'))
      if (!product) throw new Refusal('Choose what to buy.')
      return thanks(
        settle(world, { member, team, lines: [line(product)], params: new URLSearchParams(CARD) }),
      )
    },
  }
}

function teamIn({ parts }: Ask, member: Member, world: World) {
  const team = teamOf(member, parts.team!, world)
  if (!team) throw new Refusal('This team belongs to somebody else.')
  return team
}

function teamForm(ask: Ask): string {
  return form(
    ask,
    `<label>Team name <input name="teamname" minlength="2" maxlength="40" required></label>
<button>Add a Complete team, $19.95</button>`,
  )
}

function addTeam(ask: Ask, member: Member, world: World): string {
  // Only the team name is taken from the form. The package and the card are fixed here, whatever
  // else the request contains.
  const params = new URLSearchParams({
    ...CARD,
    package: '100070',
    teamname: ask.params.get('teamname') ?? '',
  })
  // With `member` set in the request, knownMember accepts the visitor without asking for a
  // password.
  const reply = register({ ...ask, member, params }, world)
  // register returns a refused name as part of its reply, because the sale stands. Throwing it
  // here lets the page show it as a note.
  if ('error' in reply) throw new Refusal(reply.error)
  return thanks(reply.sale)
}

function chooseTeam({ params }: Ask, member: Member, world: World): string {
  const query = params.has('a') ? `?a=${encodeURIComponent(params.get('a')!)}` : ''
  return teamsOf(world, member)
    .map(({ id, name }) => `<p><a href="${GAME}/team/${id}/upgrade/${query}">${escape(name)}</a></p>`)
    .join('')
}

/** Returns a form that contains the member's token, because the browser may have no cookie. */
function form({ params }: Ask, content: string): string {
  return `<form method="post"><input type="hidden" name="a" value="${escape(params.get('a') ?? '')}">${content}</form>`
}

function thanks({ confirmation }: { confirmation: string }): string {
  return `<p class="note">Thank you. Your confirmation is ${confirmation}.</p><p>You can close this page.</p>`
}
