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

/**
 * True if opening the address `to` ends a sign-up. Before the first step, visitors can switch between the tabs, and the
 * start page keeps its form. The tab "Sign In" ends the sign-up, because somebody else may use it.
 */
export function leavesSignUp(from: string, to: string): boolean {
  const isBeside = from.startsWith('/auth/') && /^\/auth\/(?!login|forgot)/.test(to)
  return !isSignUp(to) && !isBeside
}
