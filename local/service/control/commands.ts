import { Faults, KINDS } from '../faults'
import type { Service } from '../shared'
import type { ForcedStatus } from '../types'
import { endTokens } from '../world/accounts'
import { scenes, wall } from '../world/calendar'
import { force, setSpeed, step } from '../world/play'
import { addToFreeLeague } from '../world/registration'
import { createWorld, setClock, setScene } from '../world/seed'

/** Thrown if a command is incomplete or names something that doesn't exist. The command then changes nothing. */
export class Problem extends Error {}

export type Input = Record<string, unknown>

export function reset(service: Service, { scene = 'live', seed = service.world.seed }: Input): void {
  const name = knownScene(scene)
  service.world = createWorld(name, aNumber(seed, 'seed'))
  // Send all delayed replies now. Forget the replies that faults would repeat, because they are from before the
  // reset.
  service.faults.clear()
  service.faults = new Faults()
  service.log.clear()
}

/** Moves the season to a scene, such as "trading", or changes switches, or both. */
export function scene({ world }: Service, { scene, ...switches }: Input): void {
  const name = scene === undefined ? undefined : knownScene(scene)
  const held: Input = { ads: 'banner', ...world.switches }
  for (const [key, value] of Object.entries(switches)) {
    if (!Object.hasOwn(held, key)) throw new Problem(`unknown switch ${key}`)
    // For sign-ups and upgrades, true or false keeps them open or closed. `null` lets the scene decide.
    const isWindow = key === 'registration' || key === 'upgrade'
    const fits = isWindow ? value === null || typeof value === 'boolean' : typeof value === typeof held[key]
    if (!fits) throw new Problem(`${key} cannot be ${JSON.stringify(value)}`)
  }
  if (name) setScene(world, name)
  Object.assign(world.switches, switches)
  if (switches.leaguesFull === false) addToFreeLeague(world)
}

export function play({ world }: Service, { speed, step: by, tournament, status = null }: Input): void {
  if (tournament !== undefined) {
    const found = world.tournaments.get(String(tournament))
    if (!found) throw new Problem('unknown tournament')
    if (![null, 'Suspended', 'Cancelled', 'Postponed'].includes(status as ForcedStatus)) {
      throw new Problem('status is "Suspended", "Cancelled", "Postponed" or null')
    }
    return force(world, found, status as ForcedStatus)
  }
  if (speed !== undefined) return setSpeed(world, aNumber(speed, 'speed'))
  if (by !== 'hole' && by !== 'round' && by !== 'end') throw new Problem('step is "hole", "round" or "end"')
  step(world, by)
}

/** Sets the server's clock. Only for tests that fake the device's clock, since both must show the same time. */
export function clock({ world }: Service, { now }: Input): void {
  const moment = now === null ? null : wall(String(now))
  if (Number.isNaN(moment)) throw new Problem('now is "YYYY-MM-DD HH:MM:SS" or null')
  setClock(world, moment)
}

export function token({ world }: Service, { member }: Input): void {
  const found = world.members.get(Number(member))
  if (!found) throw new Problem('unknown member')
  endTokens(world, found)
}

export function addFault(
  { faults }: Service,
  { path, kind, value, method, times = null, beside }: Input,
): void {
  if (typeof path !== 'string' || !path) throw new Problem('path is the beginning of an address')
  if (!KINDS.includes(String(kind))) throw new Problem(`kind is one of ${KINDS.join(', ')}`)
  faults.add({
    path,
    kind: String(kind),
    value,
    method: method === undefined ? undefined : String(method),
    // "reorder" swaps the replies to two requests, so it needs two.
    times: times === null ? (kind === 'reorder' ? 2 : null) : aNumber(times, 'times'),
    beside: beside === true,
  })
}

/**
 * Ends the fault with this id, all faults of this path, or all faults. Replies that they have delayed are sent now.
 */
export function clearFaults({ faults }: Service, { id, path }: Input): void {
  faults.clear(
    (fault) => (id === undefined || fault.id === id) && (path === undefined || fault.path === path),
  )
}

function knownScene(name: unknown): string {
  if (!Object.hasOwn(scenes, String(name))) throw new Problem('unknown scene')
  return String(name)
}

function aNumber(value: unknown, name: string): number {
  if (typeof value !== 'number' || !Number.isFinite(value)) throw new Problem(`${name} is a number`)
  return value
}
