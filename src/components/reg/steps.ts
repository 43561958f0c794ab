/** The steps of a sign-up. Members skip "account", because they have one. */
export type Step = 'account' | 'team' | 'package'

const steps: [RegExp, Step][] = [
  [/^\/reg\/account$/, 'account'],
  [/^(\/member)?\/reg\/newteam(?!\/privacy$)(\/|$)/, 'team'],
  [/^(\/member)?\/reg\/package$/, 'package'],
]

/** Returns the step to which an address belongs. Pages such as the rules belong to no step. */
export const stepOf = (path: string): Step | undefined => steps.find(([pattern]) => pattern.test(path))?.[1]

/** Returns the address of a sign-up step. Visitors and members have different ones. */
export const signUpAddress = (page: string, isMember: boolean): string =>
  `${isMember ? '/member' : ''}/reg/${page}`

/**
 * Returns the address of the page that says "sign-ups are closed" or "Access Restricted". Visitors and members have
 * different ones.
 */
export const noticeAddress = (page: 'unavailable' | 'restricted', isMember: boolean): string =>
  `${isMember ? '/member' : '/auth'}/reg/${page}`

/** True for all screens on the way to a new team, including the visitors' screens before it, such as "Sign In". */
export const leadsToTeam = (path: string) => /^\/(auth|reg|member\/reg)\//.test(path)

const isSignUp = (path: string) => /\/reg(\/|$)/.test(path)

interface Visit {
  from: string
  to: string
  isMember: boolean
  /** True if the visitor has filled in any field of the sign-up form. */
  isStarted: boolean
  hasTeam: boolean
}

/** True if opening the address `to` would end the sign-up and lose what was typed. */
export function leavesSignUp({ from, to, isMember, isStarted, hasTeam }: Visit): boolean {
  if (isMember) return /^\/auth\/reg(\/|$)/.test(to) || (hasTeam && !isSignUp(to))
  // Before the first step, visitors can switch between the tabs. The start page of the sign-up keeps its form
  // meanwhile.
  const isBeside = from.startsWith('/auth/') && to.startsWith('/auth/')
  return isStarted && !isSignUp(to) && !isBeside
}
