// @vitest-environment node
import { expect, it } from 'vitest'
import { routes } from '../routes/index'
import type { Code } from '../types'
import { createWorld } from '../world/seed'
import { asker } from './audit'

const open = routes
  .filter(({ needs }) => needs === 'open')
  .flatMap(({ path, aliases = [] }) => [path, ...aliases])
const closed = routes.filter(({ needs, path }) => needs !== 'open' && !open.includes(path))
const world = createWorld('live')
const [rowan, three, leaver] = ['rowan', 'three', 'leaver'].map((user) =>
  [...world.members.values()].find(({ email }) => email.startsWith(`${user}@`))!,
)
leaver!.deleted = true
world.tokens.set('live', { text: 'live', member: rowan!.id, ended: false })
world.tokens.set('ended', { text: 'ended', member: three!.id, ended: true })
world.tokens.set('deleted', { text: 'deleted', member: leaver!.id, ended: false })

it.each([
  ['no token', '', 'team member'],
  ['an unknown token', 'guess', 'team member'],
  ['an ended token', 'ended', 'team member'],
  ['the token of a deleted member', 'deleted', 'team member'],
  ["another member's token", 'live', 'team'],
])('refuses requests with %s', (_, token, needs) => {
  const { get, post } = asker(world, token)
  const tried = closed.filter((route) => needs.includes(route.needs))
  expect(tried.length).toBeGreaterThan(15)
  for (const { method, path } of tried) {
    const ask = method === 'GET' ? get : post
    const address = path.replace(':team', '1509').replace(/:\w+/g, '1')
    const { current, ...reply } = ask(address, { team: '1509', event: '7012', action: 'count', l: 'json' })
    expect({ address, reply }).toEqual({ address, reply: { error: 'Access denied.' } })
    expect(current).toBeTruthy()
  }
})

it("never sends the member's password or security answer", () => {
  const { get, post } = asker(world, 'live')
  const replies = routes
    .filter(({ method }) => method === 'GET')
    .map(({ path }) => get(path.replace(':team', '1501').replace(/:\w+/g, '1'), { team: '1501', l: 'json' }))
  replies.push(post('/scripts/authenticate.cgi', {}), get(`/myaccount/40-${rowan!.id}-live.xml`))
  expect(replies.at(-2).member.email).toBe(rowan!.email)
  expect(JSON.stringify(replies)).not.toMatch(/birdie18|Pebbles/)
})

const TEAM = '/golf/razevivez/team/1501'

it.each<[string, string, object]>([
  ['ABDS-', '/javascript/livestats.cgi', {}],
  ['ABDS-', '/javascript/livestandings.cgi', {}],
  ['AD-', '/javascript/livestats.cgi', { event: '7012' }],
  ['AD-', `${TEAM}/boxscore`, {}],
  ['AD-', `${TEAM}/standings`, {}],
  ['AD-', `${TEAM}/week`, {}],
  ['AD-', `${TEAM}/matchup`, {}],
  ['', `${TEAM}/mock`, {}],
])('refuses teams with the access codes "%s" at %s %o', (refused, path, fields) => {
  const { get } = asker(world, 'live')
  const codes = ['A', 'B', 'C', 'D', 'H', 'M', 'R', 'S', 'U', '-'].filter((code) => {
    world.teams.get('1501')!.code = (code === '-' ? '' : code) as Code
    return get(path, { team: '1501', ...fields }).error === 'Access denied.'
  })
  expect(codes.join('')).toBe(refused)
})
