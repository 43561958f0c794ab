import { amount, sameId } from '@/app/readers'
import { replaceContents } from '@/components/login/readMember'
import { fullname } from '@/components/player/golferTexts'
import type { Player } from '@/components/player/playerRecord'
import { CAP, capProblem, totalOf } from '@/components/player/salaryCap'
import type { Lineup, Slot } from '@/components/team/lineupRecord'

/** A place in the lineup. A trade is pending if `player` isn't the golfer in `original`. */
export interface TradeSlot extends Slot {
  /** The golfer whom the server has in this place; false if it has none. */
  original?: Player | false
  originalId?: Player['id'] | false
  /** True if the golfer has just been traded. The lineup highlights the place for a moment. */
  changed?: boolean
}

export interface TradeTeam extends Lineup {
  roster: TradeSlot[]
}

/** True if this place has a trade that isn't saved yet. */
export const isPending = ({ player, originalId }: TradeSlot): boolean =>
  !!player?.id && !(originalId && sameId(originalId, player.id))

/** True if the server has no golfers for this team yet. The first golfers of a new team cost no trades. */
export const isFirstLineup = (roster: TradeSlot[]): boolean => roster.every(({ originalId }) => !originalId)

export const withOriginal = (slot: Slot): TradeSlot => ({
  ...slot,
  original: slot.player ?? false,
  originalId: slot.player?.id ?? false,
})

/**
 * Cancels the trade in this place by putting the server's golfer back. Returns whether there was anything to change.
 */
export function restoreGolfer(slot: TradeSlot): boolean {
  const { original, originalId, player } = slot
  if (original && !sameId(player?.id, original.id)) slot.player = original
  else if (!original && !originalId && player) delete slot.player
  else return false
  return true
}

/** Updates the lineup on the screen after a save. A golfer picked during the save stays a pending trade. */
export function settleTrades(shown: TradeSlot[], saved: TradeSlot[]): void {
  for (const { id, player } of saved) {
    const slot = shown.find((slot) => sameId(slot.id, id))
    if (!slot || !player) continue
    // While the trades were being saved, the lineup screen may have put the former golfer back. Show the saved golfer
    // then.
    if (!isPending(slot)) slot.player = player
    // Golfers who were traded on another device are highlighted already.
    slot.changed ||= !(slot.originalId && sameId(slot.originalId, player.id))
    slot.original = player
    slot.originalId = player.id
  }
}

/**
 * Updates the lineup on the screen with the server's. Golfers whom the member has picked stay, unless the lineup was
 * changed on another device and their trade no longer fits. Such a trade is canceled, and its reason returned.
 */
export function mergeRoster(shown: TradeSlot[], latest: Slot[], notFound: (slot: Slot) => void): string[] {
  const reasons = new Set<string>()
  const before = shown.map(({ originalId }) => String(originalId || ''))
  for (const held of latest.map(withOriginal)) {
    const index = shown.findIndex(({ id }) => sameId(id, held.id))
    const slot = shown[index]
    if (!slot) {
      notFound(held)
      continue
    }
    const { player, original } = slot
    slot.locked = held.locked
    if (String(held.originalId || '') !== String(slot.originalId || '')) {
      const isPicked = isPending(slot)
      if (isPicked && held.player && !sameId(held.player.id, player!.id)) {
        reasons.add(
          original
            ? `"${fullname(original.name)}" has already been replaced on another device.`
            : 'Your lineup has already been filled on another device.',
        )
      }
      shown[index] = isPicked && !held.player ? { ...held, player } : { ...held, changed: !!player }
    } else if (held.player && !player) {
      slot.player = held.player
    } else if (held.player && sameId(held.player.id, player?.id)) {
      // Update the golfer's record itself instead of replacing it, because screens show this record.
      replaceContents(player!, held.player)
    }
  }
  const isNew = (id: Player['id']) =>
    !before.includes(String(id)) && shown.some(({ originalId }) => originalId && sameId(originalId, id))
  for (const slot of shown) {
    const { player } = slot
    if (!player || !isPending(slot) || !isNew(player.id)) continue
    reasons.add(`"${fullname(player.name)}" has already joined your lineup on another device.`)
    restoreGolfer(slot)
  }
  return [...reasons]
}

/**
 * Checks whether the lineup can be saved. `errors` has the reasons against it. Empty places also prevent saving, but
 * cause no error text.
 */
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
  const tooDear = isFull && capProblem(totalOf(roster), amount(razevivez) || CAP)
  if (tooDear) errors.push(tooDear)
  return { errors, isValid: isFull && !errors.length }
}
