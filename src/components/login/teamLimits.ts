import { count, list } from '@/app/readers'
import type { GameOption, PackageRecord } from '@/components/game/gameRecord'
import { isBasic } from './access'
import type { Member } from './memberRecord'

/** The most teams that a member may hold; 0 for no limit. */
interface Limits {
  teams: number
  basic: number
}

export function teamLimits(options: GameOption[] | GameOption | undefined): Limits {
  const limits: Limits = { teams: 4, basic: 0 }
  for (const option of list(options)) {
    const value = count(option?.value, NaN)
    if (Number.isNaN(value)) continue
    if (option.name === 'Registration Limit') limits.teams = value
    if (option.name === 'Registration Limit: Basic') limits.basic = value
  }
  return limits
}

/** Can this member enter another team without paying? */
export function entersFree(
  packages: PackageRecord[] | undefined,
  basicLimit: number,
  member: Pick<Member, 'seasonpass' | 'teams'> | undefined,
): boolean {
  const teams = member?.teams ?? []
  const hasPass = member?.seasonpass === true
  const free = list(packages).filter(isFree).length
  if (!free || !teams.length) return free > 0 || hasPass
  const passUsed = teams.some((team) => !isBasic(team) && team.seasonpass)
  return basicLimit > teams.filter(isBasic).length || (hasPass && !passUsed)
}

/** A price in words isn't one. */
const isFree = ({ price, fantasybucks }: PackageRecord) =>
  /^-?0+(\.0+)?$/.test(String(price)) && Number(fantasybucks || 0) === 0
