import type { Registration } from '@/components/game/gameRecord'
import { isRestrictedByState } from '@/components/login/access'

/** Where somebody lives, or is: a member's address, a form, a place that was looked up. */
export interface Residence {
  city?: unknown
  state?: unknown
  country?: unknown
}

type Terms = Pick<Registration, 'blocked' | 'restricted' | 'country'>

/** Codes of states or countries; one text may hold them all. */
export const codesOf = (codes: string[] | string = []): string[] =>
  typeof codes === 'string' ? (codes.match(/[A-Z]{2}/g) ?? []) : codes

const holds = (codes: string[] | string | undefined, code: unknown) => codesOf(codes).includes(String(code))

/**
 * May nobody who lives there play, or not with this package? Without a package only the country and the barred
 * states count.
 */
export function isBarred(terms: Terms, { state, country }: Residence, pack?: { code?: string }): boolean {
  if (country && country !== 'US' && country !== 'CA') return !holds(terms.country, country)
  if (!state) return false
  return holds(terms.blocked, state) || (isRestrictedByState(pack) && holds(terms.restricted, state))
}
