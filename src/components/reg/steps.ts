/** The steps of a sign-up. Members skip "account", because they have one. */
export type Step = 'account' | 'team' | 'package'

const steps: [RegExp, Step][] = [
  [/^\/reg\/account$/, 'account'],
  [/^(\/member)?\/reg\/newteam(?!\/privacy$)(\/|$)/, 'team'],
  [/^(\/member)?\/reg\/package$/, 'package'],
]

/** Returns the step to which an address belongs. Pages such as the rules belong to no step. */
export const stepOf = (path: string): Step | undefined => steps.find(([pattern]) => pattern.test(path))?.[1]

/** The address of a step. Visitors and members have different ones. */
export const signUpAddress = (page: string, isMember: boolean): string =>
  `${isMember ? '/member' : ''}/reg/${page}`

/** The address of the page "closed" or "Access Restricted". Visitors and members have different ones. */
export const noticeAddress = (page: 'unavailable' | 'restricted', isMember: boolean): string =>
  `${isMember ? '/member' : '/auth'}/reg/${page}`

/** True for all screens on the way to a new team, including those on which a visitor signs in. */
export const leadsToTeam = (path: string) => /^\/(auth|reg|member\/reg)\//.test(path)

const isSignUp = (path: string) => /\/reg(\/|$)/.test(path)

interface Visit {
  from: string
  to: string
  isMember: boolean
  /** See `isStarted` and `hasTeam` in `RegistrationFormService`. */
  isStarted: boolean
  hasTeam: boolean
}

/** True if going to this address would end the sign-up and lose the form. */
export function leavesSignUp({ from, to, isMember, isStarted, hasTeam }: Visit): boolean {
  if (isMember) return /^\/auth\/reg(\/|$)/.test(to) || (hasTeam && !isSignUp(to))
  // A visitor can look at the other tabs. The start page keeps the form meanwhile.
  const isBeside = from.startsWith('/auth/') && to.startsWith('/auth/')
  return isStarted && !isSignUp(to) && !isBeside
}
