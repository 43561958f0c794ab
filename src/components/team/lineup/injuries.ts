import { says } from '@/app/readers'
import { fullname } from '@/components/player/golferTexts'
import { hasTeam, type Player } from '@/components/player/playerRecord'
import type { Slot } from '@/components/team/lineupRecord'

/** A status with one of these words means that the golfer may miss the tournament. "Probable" isn't one of them. */
const out = [
  'IR',
  'Inactive',
  'Doubtful',
  'Out',
  'NFI',
  'DL',
  'IL',
  'PUP',
  'Pup-R',
  'OFS',
  'Suspension',
  'Suspended',
  'Free Agent',
  'Bereavement',
  'Paternity',
  'Injured',
  'Injury',
  'Retired',
  'Ruled out',
  'unlikely to play',
  'COVID-19',
  'Opt-Out',
  'Transfer Portal',
].map((words) => words.replace('-', ' '))

/** Returns the first injured golfer of a lineup, without those for whom `skips` returns true. */
export const firstInjured = (roster: Slot[], skips = (_: Player) => false): Player | undefined =>
  roster.find(({ player }) => player?.status?.injured && !skips(player))?.player

/** Returns for example "Alden Marsh – Out: wrist", or `undefined` when the golfer is likely to play. */
export function injuryText({ name, position, team, status }: Player): string | undefined {
  const injury = status?.injured
  if (typeof injury !== 'string' || !says(injury, out)) return undefined
  const facts = [position, hasTeam(team) && team].filter(Boolean).join(', ')
  return `${fullname(name)}${facts ? ` (${facts})` : ''} – ${injury}`
}
