import { isRecord, records, sameId } from '@/app/readers'
import type { Team } from '@/components/login/LoginService'
import { readTeam } from '@/components/login/readMember'
import { readPlayer, type Player } from '@/components/player/playerRecord'

/** A place in a lineup, "B1" to "B6". */
export interface Slot {
  id: string
  position?: string
  /** The golfer in this place; missing when it is empty. */
  player?: Player
  /** True if this golfer can't be traded now. */
  locked?: boolean
  [field: string]: unknown
}

/** A team with its golfers and salary figures. */
export interface Lineup {
  id: Team['id']
  name?: string
  code?: string
  protected?: boolean
  seasonpass?: boolean
  tradecerts?: number
  roster: Slot[]
  /** The salary cap of this lineup, in millions. */
  razevivez?: string | number
  salarytotal?: string
  salaryavail?: string
  announcement?: unknown
  [field: string]: unknown
}

const slots = ['B1', 'B2', 'B3', 'B4', 'B5', 'B6']

export const blankRoster = () => slots.map((id) => ({ id }))

/** Reads a team from a server reply. A team without golfers gets six empty places. */
export function readLineup(data: Record<string, unknown>): Lineup {
  const { roster, messages: _, ...team } = data
  const places = records(roster).map(readSlot)
  return { ...readTeam(team), roster: places.length ? places : blankRoster() }
}

function readSlot(data: Record<string, unknown>): Slot {
  const { player, ...slot } = data as Slot
  return isRecord(player) && player.id ? { ...slot, player: readPlayer(player) } : slot
}

/** Puts the golfers of a saved lineup into the existing places. The places keep their order. */
export function renewSlots(held: Slot[], saved: Slot[]): Slot[] {
  const kept = held.filter(({ id }, index) => held.findIndex((slot) => sameId(slot.id, id)) === index)
  const added = saved.filter(({ id }) => id && !held.some((slot) => sameId(slot.id, id)))
  const renewed = kept.flatMap((slot) => {
    const latest = saved.find(({ id }) => sameId(id, slot.id))
    if (!latest) return []
    const { player, ...others } = readSlot({
      ...slot,
      player: latest.player,
      locked: latest.locked ?? slot.locked,
    })
    return [player ? { ...others, player } : others]
  })
  return [...renewed, ...added]
}
