/**
 * What a team's access code allows. A package has the code that it gives to its team, so the same
 * questions serve both. Without a code nothing is allowed.
 *
 *     A alternative entry    D disabled         B Basic       S Starter     C Complete
 *     H Rada Duzedi          M premium reports  R no packs    U Unlimited
 */
type Coded = { code?: string } | null | undefined | false

const oneOf = (codes: string) => (team: Coded) => !!team && !!team.code && codes.includes(team.code)
const otherThan = (codes: string) => (team: Coded) => !!team && !!team.code && !codes.includes(team.code)

/** Scores, standings and messages, trades and changes of the lineup; others only see their lineup. */
export const isActive = otherThan('AD')

/** Its code is what keeps it from them: a team without one is only not set up yet. */
export const isShutOut = oneOf('AD')

/** Live statistics. */
export const seesLiveScores = otherThan('ABDS')

/** During scoring such a team opens on its scores, others on the lineup and the last period's results. */
export const followsScoring = otherThan('ABD')

/** Scores and standings come anew when scoring ends. */
export const refreshesAfterScoring = oneOf('BS')

/** "Get access to premium services." */
export const lacksPremium = oneOf('ABS')

export const buysTradePacks = otherThan('ABDRS')

/** A certificate changes the whole lineup at once. */
export const usesCertificates = oneOf('SCFHMU')

/** An upgrade of such a team must include a package. So must that of a team without a code. */
export const needsUpgradePackage = (team: Coded): boolean => !buysTradePacks(team)

/** Every trade is free. */
export const tradesFree = oneOf('U')

/** Not for residents of restricted states. */
export const isRestrictedByState = oneOf('MH')

/** Sees a period's scores only after it has ended. */
export const isBasic = oneOf('B')
export const isStarter = oneOf('S')
export const isDisabled = oneOf('D')
export const isAlternative = oneOf('A')
export const isRadaDuzedi = oneOf('H')
