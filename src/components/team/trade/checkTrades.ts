import { sameId } from '@/app/readers'
import { Outdated } from '@/app/request'
import { fullname } from '@/components/player/golferTexts'
import { renewGolfers } from '@/components/player/pages/renewGolfers'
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
  const picked = roster.filter(isPending).map(({ player }) => player!)
  const [{ team }, costs] = await Promise.all([useTeamService().getRoster('certain'), renewGolfers(picked)])
  if (!sameId(team.id, wanted.id)) throw new Outdated()

  useTradeService().updateLineup(team)
  const before = roster.map(({ originalId }) => String(originalId))
  const canceled = mergeRoster(roster, team.roster, () => {})
  for (const { original, originalId } of roster) {
    if (original && !before.includes(String(originalId)))
      costs.push(`"${fullname(original.name)}" has joined your lineup on another device.`)
  }
  await lockTrades(roster, 'certain')
  const { errors, isValid } = checkLineup({ roster, razevivez: team.razevivez })
  if (errors.length) return [...canceled, ...costs, ...errors]
  return isValid ? canceled : [...canceled, 'Your lineup has an empty place.']
}
