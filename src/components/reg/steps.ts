/** Steps of a sign-up. Members begin with the team. */
export type Step = 'account' | 'team' | 'package'

const steps: [RegExp, Step][] = [
  [/^\/reg\/account$/, 'account'],
  [/^(\/member)?\/reg\/newteam(?!\/privacy$)(\/|$)/, 'team'],
  [/^(\/member)?\/reg\/package$/, 'package'],
]

/** The step that an address belongs to. Pages to read, such as the rules, belong to none. */
export const stepOf = (path: string): Step | undefined => steps.find(([pattern]) => pattern.test(path))?.[1]

/** Address of a step in the visitors' frame or in the members'. */
export const signUpAddress = (page: string, isMember: boolean): string =>
  `${isMember ? '/member' : ''}/reg/${page}`

/** Address of the page "closed" or "Access Restricted". Visitors see it in their tabs. */
export const noticeAddress = (page: 'unavailable' | 'restricted', isMember: boolean): string =>
  `${isMember ? '/member' : '/auth'}/reg/${page}`

/** A screen of the sign-up, or a visitor's screen before it. */
export const leadsToTeam = (path: string) => /^\/(auth|reg|member\/reg)\//.test(path)

const isSignUp = (path: string) => /\/reg(\/|$)/.test(path)

interface Visit {
  from: string
  to: string
  isMember: boolean
  /** `isStarted` and `hasTeam` of the form. */
  isStarted: boolean
  hasTeam: boolean
}

/** This move would leave the sign-up and lose the form. */
export function leavesSignUp({ from, to, isMember, isStarted, hasTeam }: Visit): boolean {
  if (isMember) return /^\/auth\/reg(\/|$)/.test(to) || (hasTeam && !isSignUp(to))
  // The visitors' tabs keep what was typed on the start page.
  const isBeside = from.startsWith('/auth/') && to.startsWith('/auth/')
  return isStarted && !isSignUp(to) && !isBeside
}
