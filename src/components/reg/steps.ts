/** The steps of a sign-up by their addresses; a member has no account to give. */
export type Step = 'account' | 'team' | 'package'

const steps: [RegExp, Step][] = [
  [/^\/reg\/account$/, 'account'],
  [/^(\/member)?\/reg\/newteam(?!\/privacy$)(\/|$)/, 'team'],
  [/^(\/member)?\/reg\/package$/, 'package'],
]

/** The pages to read belong to none. */
export const stepOf = (path: string): Step | undefined => steps.find(([pattern]) => pattern.test(path))?.[1]

/** Where a sign-up goes on: under the visitor's frame or the member's. */
export const signUpAddress = (page: string, isMember: boolean): string =>
  `${isMember ? '/member' : ''}/reg/${page}`

/** Closed, or barred: a visitor reads that beside the sign-in. */
export const noticeAddress = (page: 'unavailable' | 'restricted', isMember: boolean): string =>
  `${isMember ? '/member' : '/auth'}/reg/${page}`

/** The sign-up's screens, and those of a visitor before it. */
export const leadsToTeam = (path: string) => /^\/(auth|reg|member\/reg)\//.test(path)

const isSignUp = (path: string) => /\/reg(\/|$)/.test(path)

interface Visit {
  from: string
  to: string
  isMember: boolean
  /** The form holds something, or even a team. */
  isStarted: boolean
  hasTeam: boolean
}

/** Would this way lead out of the sign-up, and something be lost by it? */
export function leavesSignUp({ from, to, isMember, isStarted, hasTeam }: Visit): boolean {
  if (isMember) return /^\/auth\/reg(\/|$)/.test(to) || (hasTeam && !isSignUp(to))
  // The tabs beside the first page keep what was typed there.
  const isBeside = from.startsWith('/auth/') && to.startsWith('/auth/')
  return isStarted && !isSignUp(to) && !isBeside
}
