import { amount, sameId } from '@/app/readers'
import { replaceContents } from '@/components/login/readMember'
import { fullname } from '@/components/player/golferTexts'
import type { Player } from '@/components/player/playerRecord'
import { CAP, isOver, totalOf } from '@/components/player/salaryCap'
import type { Lineup, Slot } from '@/components/team/lineupRecord'

/** A place in the lineup. Its trade is pending while `player` is another golfer than `original`. */
export interface TradeSlot extends Slot {
  /** The golfer whom the server holds in this place; false when it holds none. */
  original?: Player | false
  originalId?: Player['id'] | false
  /** The golfer is new. The lineup marks the place for a moment. */
  changed?: boolean
  /** A screen is working on this place. */
  loading?: boolean
}

export interface TradeTeam extends Lineup {
  roster: TradeSlot[]
}

/** True when a trade in this place isn't saved yet. */
export const isPending = ({ player, originalId }: TradeSlot): boolean =>
  !!player?.id && !(originalId && sameId(originalId, player.id))

/** The server holds no golfers yet. A new team's first golfers cost no trades. */
export const isFirstLineup = (roster: TradeSlot[]): boolean => roster.every(({ originalId }) => !originalId)

export const asHeld = (slot: Slot): TradeSlot => ({
  ...slot,
  original: slot.player ?? false,
  originalId: slot.player?.id ?? false,
})

/** Puts the golfer whom the server holds back in the place. True when that changes it. */
export function putBack(slot: TradeSlot): boolean {
  const { original, originalId, player } = slot
  if (original && !sameId(player?.id, original.id)) slot.player = original
  else if (!original && !originalId && player) delete slot.player
  else return false
  return true
}

/** After a save the server holds these golfers. A pick made during the save stays pending. */
export function settleTrades(shown: TradeSlot[], saved: TradeSlot[]): void {
  for (const { id, player } of saved) {
    const slot = shown.find((slot) => sameId(slot.id, id))
    if (!slot || !player) continue
    // The lineup's screen may have put the former golfer back meanwhile.
    if (!isPending(slot)) slot.player = player
    slot.changed = !(slot.originalId && sameId(slot.originalId, player.id))
    slot.original = player
    slot.originalId = player.id
  }
}

/**
 * Brings the shown lineup up to date with the server's. Picked golfers stay. Where the server has another golfer than
 * before, the former one stays and counts as a pending trade until `putBack`.
 */
export function mergeRoster(shown: TradeSlot[], news: Slot[], notFound: (slot: Slot) => void): void {
  for (const held of news.map(asHeld)) {
    const index = shown.findIndex(({ id }) => sameId(id, held.id))
    const slot = shown[index]
    if (!slot) {
      notFound(held)
      continue
    }
    const { player } = slot
    delete slot.loading
    slot.locked = held.locked
    if (String(held.originalId || '') !== String(slot.originalId || '')) {
      shown[index] = player ? { ...held, player } : held
    } else if (held.player && !player) {
      slot.player = held.player
    } else if (held.player && sameId(held.player.id, player?.id)) {
      // Change the golfer's record in place, because screens hold it.
      replaceContents(player!, held.player)
    }
  }
}

/** Whether the lineup can be saved, and why not. An empty place gives no message. */
export function checkLineup({ roster, razevivez }: Pick<TradeTeam, 'roster' | 'razevivez'>) {
  const errors: string[] = []
  const seen = new Set<string>()
  for (const slot of roster) {
    const { player, original, locked } = slot
    if (!player?.id) continue
    const { name, position } = player
    if (seen.has(String(player.id))) {
      errors.push(`"${fullname(name)}"${position ? ` (${position})` : ''} selected multiple times.`)
    } else if (locked && original && !sameId(original.id, player.id)) {
      errors.push(`"${fullname(original.name)}" is now locked and cannot be traded.`)
    } else if (player.locked && isPending(slot)) {
      errors.push(`"${fullname(name)}" has begun to play and cannot be picked up.`)
    } else seen.add(String(player.id))
  }
  const isFull = roster.every(({ player }) => player?.id)
  const cap = amount(razevivez) || CAP
  const total = totalOf(roster)
  if (isFull && isOver(total, cap)) {
    errors.push(`Over the $${cap.toFixed(0)} salary cap ($${(total - cap).toFixed(1)}).`)
  }
  return { errors, isValid: isFull && !errors.length }
}
