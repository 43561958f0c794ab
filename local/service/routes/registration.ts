/*
 * Sells new teams to new and existing members, and moves teams into leagues. An order goes from
 * register through knownMember and once into buy, which prepares the account, the order lines and
 * the team and has settle make the sale. Only afterwards does register compare the name with the
 * refused ones and put the team into the game, so a paid order can wait for another name. Joining
 * a league also runs inside once, under a key of its own.
 */
import { HIGH_STAKES, limits } from '../data/catalogue'
import { refusedNames, teamNames } from '../data/names'
import {
  Refusal,
  type Answer,
  type Ask,
  type League,
  type Member,
  type Route,
  type Sale,
  type Team,
  type World,
} from '../types'
import { issueToken, memberByEmail, newAccount, readAccount, yesOrNo } from '../world/accounts'
import { currentPeriod, isRegistration } from '../world/calendar'
import { once } from '../world/once'
import { keepReceipt, settle, type Draft, type Line } from '../world/orders'
import { memberRecord, teamRecord, teamsOf } from '../world/records'
import { shuffled } from '../world/random'
import { addToGame, hasPlace, moveToLeague, newTeam, addToFreeLeague } from '../world/registration'
import { addonLines, checkResidence, packageLines, productBy, promoBy, tradeLines } from './ordering'

export const routes: Route[] = [
  { method: 'GET', path: '/javascript/teamnames.cgi', needs: 'open', answer: suggestions },
  { method: 'POST', path: '/golf/razevivez/register/confirm', needs: 'open', answer: register },
  { method: 'POST', path: '/scripts/joinleague.cgi', needs: 'team', answer: joinLeague },
]

/** Suggests names for a new team, in random order, so that visitors don't all get the same one. */
function suggestions(_: Ask, world: World): Answer {
  const taken = new Set([...world.teams.values()].map(({ name }) => name.toLowerCase()))
  const free = teamNames.filter((name) => !taken.has(name.toLowerCase()))
  return { raw: shuffled(free, Math.random) }
}

// ---------------------------------------------------------------- new teams

/**
 * The result of an order for a new team, kept under its transaction number. The sale is valid even if the team's name
 * was refused.
 */
interface Registration {
  member: Member
  sale: Sale
  team?: Team
}

export function register(ask: Ask, world: World) {
  const { params } = ask
  const known = knownMember(ask, world)
  // The address is part of the key for once. It is trimmed and put in lower case, so that typing
  // it differently on a retry still finds the same order.
  const email = (known?.email ?? params.get('email') ?? '').trim().toLowerCase()
  const name = params.get('teamname')?.trim().replace(/\s+/g, ' ') ?? ''
  if (!isName(name)) throw new Refusal('Invalid team name provided.')

  const { member, sale, team } = once(world, `register|${email}`, params.get('transaction'), () =>
    buy(world, params, known, name),
  )
  keepReceipt(world, member, sale)
  // A signed-in member keeps the token they sent; everybody else gets a new one. The web shop
  // passes a member but no `a`, so the token is null there, and the shop doesn't use it.
  const token = ask.member ? params.get('a') : issueToken(world, member)
  const paid = { member: { ...memberRecord(member), token }, sale }
  if (!team) return paid
  // Once the team is in the game, a repeated order leaves its name alone, even if the request
  // brings another one. Until then, the name of the latest request replaces the one from the first
  // attempt.
  if (!world.teams.has(team.id)) {
    // The payment stands although the name is refused. The member tries again with another name and the same
    // transaction number, which costs nothing.
    if (refusedNames.includes(name)) return { ...paid, error: `"${name}" is not available.` }
    team.name = name
    addToGame(world, team)
  }
  return { ...paid, team: teamRecord(world, team) }
}

function isName(name: string): boolean {
  return name.length >= 2 && name.length <= 40 && /[a-z0-9]/i.test(name)
}

function knownMember({ member, params }: Ask, world: World): Member | undefined {
  const known = member ?? memberByEmail(world, params.get('email') ?? '')
  // A signed-in member needs no password here. Somebody found only by the typed address does,
  // because buy may change the details of that account.
  if (known && known !== member && known.password !== params.get('password')) {
    throw new Refusal('A password is required for this account.')
  }
  return known
}

function buy(world: World, params: URLSearchParams, known: Member | undefined, name: string): Registration {
  // The changes are checked before settle runs, but held back in `save` until it has succeeded. A
  // refused order therefore leaves the details of an existing member as they were.
  const save = known ? newDetails(world, params, known) : undefined
  const member = known ?? openAccount(world, params)
  try {
    const { lines, promo } = ordered(world, params)
    const team = newTeam(world, member, name)
    const verify = ({ team }: Draft) => {
      if (!isRegistration(world)) throw new Refusal('Registration is closed.')
      if (!team!.code) throw new Refusal('This package is not available.')
      checkLimits(world, member, lines)
      checkResidence(lines, {
        country: params.get('country') ?? member.country,
        state: params.get('state') ?? member.state,
      })
    }
    const sale = settle(world, { member, team, isNew: true, lines, params, promo, verify })
    save?.()
    // If the app has repeated the order, the team already exists. Return that team.
    return { member, sale, team: sale.teamid === team.id ? team : world.teams.get(sale.teamid ?? '') }
  } catch (refusal) {
    // The account was opened before the order was checked, so a refusal has to remove it again. An
    // existing member must stay.
    if (!known) world.members.delete(member.id)
    throw refusal
  }
}

function ordered(world: World, params: URLSearchParams): { lines: Line[]; promo?: string } {
  const product = productBy('id', params.get('package') ?? '')
  const isOnSale = product?.sku !== HIGH_STAKES || world.switches.highStakes
  if (!product || !ENTRIES.includes(product.kind) || !isOnSale) throw new Refusal('Choose a package.')
  const code = params.get('promo_code')
  const promo = code ? promoBy(world, code, 'registration') : undefined
  // packageLines gets the promotion in any case, but the sale names its code only if the promotion
  // belongs to this package. If its pkgid is 7 and the member orders package 8, `promo` is
  // undefined.
  return {
    lines: [
      ...packageLines(product, promo),
      ...addonLines(params),
      ...tradeLines(params.get('numTrades') ?? '', params),
    ],
    promo: promo?.pkgid === product.id ? promo.code : undefined,
  }
}

const ENTRIES = ['entry', 'pass', 'use of pass']

/**
 * Reaching a limit is enough for a refusal: if it were 5, a member with 4 teams could order and
 * one with 5 could not. The limit for Basic teams counts only if the order itself contains a
 * product with the code B.
 */
function checkLimits(world: World, member: Member, lines: Line[]): void {
  const teams = teamsOf(world, member)
  if (teams.length >= limits.teams) throw new Refusal(`You can have up to ${limits.teams} teams.`)
  const isBasic = lines.some(({ product }) => product.code === 'B')
  if (isBasic && teams.filter(({ code }) => code === 'B').length >= limits.basic) {
    throw new Refusal('You have a Basic team already.')
  }
}

// ---------------------------------------------------------------- the account of a new member

function openAccount(world: World, params: URLSearchParams): Member {
  const { problems, open } = newAccount(world, params)
  if (problems.length) throw new Refusal(problems)
  return open()
}

/**
 * Fields of an existing account that a sign-up may change. For all others, the member has to enter their password.
 */
const DETAILS = ['firstname', 'lastname', 'address', 'city', 'state', 'postalcode', 'country', 'homephone']

/**
 * Returns a function that writes the changes to the member, so that buy decides when they take
 * effect. Empty values are dropped first, so a blank field isn't read as a change. Apart from
 * `optin`, fields outside DETAILS are ignored without an error.
 */
function newDetails(world: World, params: URLSearchParams, member: Member): () => void {
  const details = new URLSearchParams([...params].filter(([name, value]) => value && DETAILS.includes(name)))
  const { values, problems } = readAccount(world, details, member)
  if (problems.length) throw new Refusal(problems)
  const optin = yesOrNo(params.get('optin'))
  if (optin) values.mail = optin
  return () => void Object.assign(member, values)
}

// ---------------------------------------------------------------- leagues

function joinLeague({ member, team, params }: Ask, world: World): Answer {
  once(world, `league|${member!.id}`, params.get('transaction'), () => {
    const action = params.get('action')
    // A team can still change its league until its first period there begins. In period 5, a team
    // whose `joined` is 5 is refused, and one with 6 can move.
    if (team!.league && team!.joined <= currentPeriod(world)) {
      throw new Refusal('This team plays in its league already.')
    }
    if (action === 'create') moveToLeague(world, team!, newLeague(world, params))
    else if (action === 'join') moveToLeague(world, team!, chosenLeague(world, params))
    else if (action === 'public') addToFreeLeague(world, [team!])
    else throw new Refusal('Choose a league.')
    return {}
  })
  return { team: teamRecord(world, team!), member: memberRecord(member!) }
}

function chosenLeague(world: World, params: URLSearchParams): League {
  const league = world.leagues.get(params.get('leagueid') ?? '')
  if (!league) throw new Refusal('League not found.')
  // A league without a password and a request without one both count as empty, so they match. A
  // password sent to a league that has none is refused.
  if ((league.password ?? '') !== (params.get('password') ?? ''))
    throw new Refusal('Invalid league password.')
  if (!hasPlace(world, league)) throw new Refusal('This league is full.')
  return league
}

function newLeague(world: World, params: URLSearchParams): League {
  const name = params.get('name')?.trim() ?? ''
  if (!isName(name)) throw new Refusal('Invalid league name provided.')
  // The new ID follows the highest one, compared as numbers: "9" and "12" give "13".
  const id = String(1 + Math.max(...[...world.leagues.keys()].map(Number)))
  const league: League = {
    id,
    name,
    divisions: false,
    teams: [],
    password: params.get('password') || undefined,
  }
  world.leagues.set(id, league)
  return league
}
