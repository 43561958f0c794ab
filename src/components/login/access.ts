/**
 * What a team's access code allows. Packages have the code that they give to their teams, so these functions take either.
 * Without a code nothing is allowed.
 *
 *     A alternative entry    D disabled         B Basic       S Starter     C Complete
 *     H Rada Duzedi          M premium reports  R no packs    U Unlimited
 */
type Coded = { code?: string } | null | undefined | false

const oneOf = (codes: string) => (team: Coded) => !!team && !!team.code && codes.includes(team.code)
const otherThan = (codes: string) => (team: Coded) => !!team && !!team.code && !codes.includes(team.code)

/** These teams may use scores, standings, messages and trades. Other teams only see their lineup. */
export const isActive = otherThan('AD')

/**
 * The team's code forbids scores, standings, messages and trades. A team without a code isn't shut out: it isn't set
 * up yet.
 */
export const isShutOut = oneOf('AD')

export const seesLiveScores = otherThan('ABDS')

/** These teams open on their scores while a period is played. Other teams open on their lineup. */
export const followsScoring = otherThan('ABD')

/** These teams have no live scores, so their scores and standings are loaded again when scoring ends. */
export const refreshesAfterScoring = oneOf('BS')

/** These teams are offered "Get access to premium services." */
export const lacksPremium = oneOf('ABS')

export const buysTradePacks = otherThan('ABDRS')

/** These teams can use certificates, which change the whole lineup at once. */
export const usesCertificates = oneOf('SCFHMU')

/** An upgrade of such a team must include a package. So must that of a team without a code. */
export const needsUpgradePackage = (team: Coded): boolean => !buysTradePacks(team)

export const tradesFree = oneOf('U')

/** Residents of restricted states can't have these packages. */
export const isRestrictedByState = oneOf('MH')

/** These teams see a period's scores only after it has ended. */
export const isBasic = oneOf('B')
export const isStarter = oneOf('S')
export const isDisabled = oneOf('D')
export const isAlternative = oneOf('A')
export const isRadaDuzedi = oneOf('H')
