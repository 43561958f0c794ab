import { count, list } from '@/app/readers'
import type { GameOption, PackageRecord } from '@/components/game/gameRecord'
import { useGameService } from '@/components/game/GameService'
import { isBasic } from './access'
import type { Member } from './memberRecord'

/** How many teams a member may have, in all and of Basic ones. 0 means no limit. */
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

/** Tells the member that they can't have another team. Returns `undefined` if they can. */
export function fullOfTeams(member: Pick<Member, 'teams'> | undefined): string | undefined {
  const { teams: limit } = teamLimits(useGameService().getDetails().options)
  const count = member?.teams?.length ?? 0
  return limit > 0 && count >= limit ? `You have ${count} teams, as many as there can be.` : undefined
}

/** Whether the member can sign up another team for free. */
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

/** A price that is no number isn't free. */
const isFree = ({ price, fantasybucks }: PackageRecord) =>
  /^-?0+(\.0+)?$/.test(String(price)) && Number(fantasybucks || 0) === 0
