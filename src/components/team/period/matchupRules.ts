import { sameId } from '@/app/readers'
import { isActive, isBasic } from '@/components/login/access'

type Id = number | string

interface Shown {
  id: Id
  leagueid?: Id
}

/** The selected team, and all teams that the member owns. */
export interface OwnTeams {
  team?: { id: Id; code?: string; leagueid?: Id }
  /** Access codes by team id. */
  codes: Record<string, string>
  /** The member's team in each league, by league id. */
  leagues: Record<string, Id>
}

const isMine = ({ team, codes }: OwnTeams, { id }: Shown) => sameId(id, team?.id) || String(id) in codes
const codeOf = ({ codes }: OwnTeams, { id }: Shown) => ({ code: codes[String(id)] })

/**
 * True for other members' matchups in a league where this member plays with another team than the selected one. They
 * aren't shown in the regular season.
 */
export function isForeign(teams: Shown[], mine: OwnTeams, isPlayoffs: boolean): boolean {
  const own = mine.team?.leagueid
  if (isPlayoffs || teams.length < 2 || !own || teams.some((team) => isMine(mine, team))) return false
  return (
    teams.every(({ leagueid }) => leagueid && !sameId(leagueid, own)) &&
    teams.some(({ leagueid }) => String(leagueid) in mine.leagues)
  )
}

/**
 * True if the matchup has teams of this member, but none of them has access to scores. The selected team is checked
 * elsewhere.
 */
export function isRestricted(teams: Shown[], mine: OwnTeams): boolean {
  if (teams.some(({ id }) => sameId(id, mine.team?.id))) return false
  const own = teams.filter((team) => isMine(mine, team)).map((team) => codeOf(mine, team))
  return own.length > 0 && !own.some(isActive)
}

/**
 * True if a tap on this matchup must do nothing. In the regular season, this holds for other members' matchups in
 * this member's own leagues. It also holds if the package doesn't include the matchup.
 */
export function isDisabled(
  teams: Shown[],
  mine: OwnTeams,
  { isPlayoffs, isFinal }: { isPlayoffs: boolean; isFinal: boolean },
): boolean {
  if (isBasic(mine.team) && !isFinal) return true
  const own = teams.filter((team) => isMine(mine, team))
  if (!own.length) return !isPlayoffs && isRival(teams[0], mine)
  const isOpen = (team: { code?: string }) => isActive(team) && (isFinal || !isBasic(team))
  return !own.map((team) => codeOf(mine, team)).some(isOpen)
}

/** True for another member's team in one of this member's leagues. */
export const isRival = (team: Shown | undefined, mine: OwnTeams): boolean =>
  !(team && isMine(mine, team)) &&
  (!team?.leagueid || sameId(team.leagueid, mine.team?.leagueid) || String(team.leagueid) in mine.leagues)
