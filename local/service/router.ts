/*
 * Matches requests to routes and checks who may use them. `createRouter` compiles the paths once;
 * for each request, the router it returns finds a route, gathers the `Ask` with member and team,
 * and lets `reply` check access before the route answers. A `Refusal` becomes a normal reply,
 * while other errors go on to the caller.
 */
import { ACCESS_DENIED, refusal, wrap, type Reply } from './envelope'
import { decoded, type Request } from './request'
import { Refusal, type Ask, type Member, type Route, type Team, type World } from './types'
import { findToken } from './world/accounts'

interface Address {
  route: Route
  pattern: RegExp
}

/** Finds the route for a request and returns its reply. Returns `undefined` if there is none. */
export type Router = (request: Request, world: World) => Reply | undefined

export function createRouter(routes: Route[]): Router {
  const addresses = routes.flatMap((route) =>
    [route.path, ...(route.aliases ?? [])].map((path): Address => ({ route, pattern: pattern(path) })),
  )
  // The first match wins, so a route with "*" must come after more specific ones. If `when`
  // declines, the search goes on.
  return (request, world) => {
    const path = request.path.replace(/\/+$/, '')
    for (const { route, pattern } of addresses) {
      if (route.method !== request.method) continue
      const match = pattern.exec(path)
      if (!match) continue
      const ask = asked(request, path, match.groups ?? {}, world)
      if (route.when && !route.when(ask)) continue
      return reply(route, ask, world)
    }
  }
}

/**
 * Turns the path of a route into a pattern. ":team" matches one part of a path, "*" matches everything that follows.
 */
function pattern(path: string): RegExp {
  // Special signs are escaped first, or the groups inserted afterwards would be escaped as well.
  // "/x/:team.xml" becomes "^/x/(?<team>[^/]+?)\.xml$". Only the first "*" is replaced.
  const source = path
    .replace(/\/+$/, '')
    .replace(/[.+?^${}()|[\]\\]/g, '\\$&')
    .replace(/:(\w+)/g, '(?<$1>[^/]+?)')
    .replace('*', '.*')
  return new RegExp(`^${source}$`)
}

function asked(request: Request, path: string, groups: Record<string, string>, world: World): Ask {
  // Decoded only after matching, so that an escaped slash ("%2F") in a part doesn't divide the
  // path.
  const parts = Object.fromEntries(Object.entries(groups).map(([name, value]) => [name, decoded(value)]))
  const { params } = request
  const member = memberOf(params.get('a'), world)
  const team = parts.team ?? params.get('team') ?? params.get('teamid')
  return {
    method: request.method as Ask['method'],
    path: decoded(path),
    parts,
    params,
    json: request.json,
    headers: request.headers,
    member,
    team: teamOf(member, team, world),
  }
}

export function memberOf(token: string | null, world: World): Member | null {
  const held = findToken(world, token)
  if (!held || held.ended) return null
  const member = world.members.get(held.member)
  return member && !member.deleted ? member : null
}

/**
 * Gives null for another member's team just as for an unknown one, so a route can't tell them
 * apart.
 */
export function teamOf(member: Member | null, id: string | null, world: World): Team | null {
  const team = id ? world.teams.get(id) : undefined
  return member && team?.member === member.id ? team : null
}

function reply(route: Route, ask: Ask, world: World): Reply {
  try {
    if (!allowed(route, ask)) throw new Refusal(ACCESS_DENIED)
    return wrap(route.answer(ask, world), world)
  } catch (thrown) {
    if (thrown instanceof Refusal) return refusal(thrown, world)
    throw thrown
  }
}

function allowed(route: Route, { member, team }: Ask): boolean {
  if (route.needs === 'open') return true
  if (!member) return false
  if (route.needs === 'member') return true
  // A team without a code counts as "-", so a route can refuse such teams by listing "-".
  return !!team && !route.refuses?.includes(team.code || '-')
}
