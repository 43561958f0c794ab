import { amount, sameId } from '@/app/readers'
import { Outdated, ServiceError } from '@/app/request'
import { fullname, salary } from '@/components/player/golferTexts'
import { usePlayerService } from '@/components/player/PlayerService'
import { useTeamService } from '@/components/team/TeamService'
import { lockTrades } from './lockTrades'
import { checkLineup, isPending, mergeRoster, type TradeTeam } from './tradeRoster'
import { useTradeService } from './TradeService'

/**
 * Loads the lineup and the picked golfers anew before the member pays: the lineup may have been changed on another
 * device, or a salary may have risen. Updates `wanted`, the lineup to be saved, and the one on the screen. Returns the
 * reasons why the trades can't be saved. Rejects if the game can't be reached.
 */
export async function checkTrades(wanted: Pick<TradeTeam, 'id' | 'roster'>): Promise<string[]> {
  const { roster } = wanted
  const asked = Date.now()
  const picked = roster.filter(isPending).map(({ player }) => player!)
  const [{ team, arrived }, golfers] = await Promise.all([
    useTeamService().getRoster(true),
    usePlayerService().findBySelected(
      picked.map(({ id }) => id),
      true,
    ),
  ])
  // If no reply has arrived, this is an older copy.
  if (arrived < asked) throw new ServiceError('Cannot access. Check network connection.', {}, 0)
  if (!sameId(team.id, wanted.id)) throw new Outdated()

  /** Why the lineup may cost more than when the member picked their golfers. */
  const costs: string[] = []
  for (const golfer of picked) {
    const latest = golfers.find(({ id }) => sameId(id, golfer.id))
    if (amount(latest?.salary) > amount(golfer.salary))
      costs.push(`"${fullname(golfer.name)}" now costs ${salary(latest!.salary)}.`)
    Object.assign(golfer, latest)
  }
  useTradeService().updateLineup(team)
  const before = roster.map(({ originalId }) => String(originalId))
  const canceled = mergeRoster(roster, team.roster, () => {})
  for (const { original, originalId } of roster) {
    if (original && !before.includes(String(originalId)))
      costs.push(`"${fullname(original.name)}" has joined your lineup on another device.`)
  }
  await lockTrades(roster, true)
  const { errors, isValid } = checkLineup({ roster, razevivez: team.razevivez })
  if (errors.length) return [...canceled, ...costs, ...errors]
  return isValid ? canceled : [...canceled, 'Your lineup has an empty place.']
}
