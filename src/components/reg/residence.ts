import type { Registration } from '@/components/game/gameRecord'
import { isRestrictedByState } from '@/components/login/access'

/** A person's home, or the place where their device is. */
export interface Residence {
  city?: unknown
  state?: unknown
  country?: unknown
}

type Terms = Pick<Registration, 'blocked' | 'restricted' | 'country'>

/** Returns codes of states or countries as a list. The server sends a list, or a text such as "WA, NV". */
export const codesOf = (codes: string[] | string = []): string[] =>
  typeof codes === 'string' ? (codes.match(/[A-Z]{2}/g) ?? []) : codes

const holds = (codes: string[] | string | undefined, code: unknown) => codesOf(codes).includes(String(code))

/**
 * True if people who live in this place can't buy the package `pack`. Without `pack`: true if they can't play at all.
 */
export function isBarred(terms: Terms, { state, country }: Residence, pack?: { code?: string }): boolean {
  if (country && country !== 'US' && country !== 'CA') return !holds(terms.country, country)
  if (!state) return false
  return holds(terms.blocked, state) || (isRestrictedByState(pack) && holds(terms.restricted, state))
}
