import type { Params } from '@/app/HttpService'
import { logger } from '@/app/logger'
import { isRecord, records, sameId } from '@/app/readers'
import { exchange, isRefused, type Reply } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { gamePath } from '@/components/game/gamePath'
import { useGameService } from '@/components/game/GameService'
import { useLoaderService } from '@/components/layout/LoaderService'
import { useLoginService } from '@/components/login/LoginService'
import type { Sale } from '@/components/payment/types'

const log = logger('sendLineup')

/**
 * Saves the lineup for which an order has paid. If the reply is lost or empty, sends it again. That is safe: saving the
 * same lineup twice changes nothing. If there is still no answer, the lineup that the game has now decides.
 */
export async function sendLineup(
  team: number | string,
  { id: saleid, transaction }: Sale,
  places: Params,
  more: Params,
): Promise<Reply> {
  useLoaderService().update('Saving…')
  const game = useGameService().getDetails().id
  const send = () =>
    exchange({
      action: 'POST',
      url: `${useSettingsService().sslUrl}/scripts/finished.cgi`,
      data: { game, team, saleid, transaction, action: 'validate', redirect: 'no', ...more, ...places },
    })
  try {
    return await send().catch((reason) => (isRefused(reason) ? Promise.reject(reason) : send()))
  } catch (reason) {
    if (isRefused(reason) || !(await isSaved(team, places))) throw reason
    // The reply would have said how many trades the member has left.
    const login = useLoginService()
    login.reload().catch((failure) => log.warn('Number of trades unknown:', failure))
    return {}
  }
}

/** True if the game has these golfers in the team's lineup. False also if it can't be reached. */
async function isSaved(team: number | string, places: Params): Promise<boolean> {
  try {
    const url = `${useSettingsService().apiUrl}${await gamePath()}/team/${encodeURIComponent(team)}/mock`
    const game = useGameService().getDetails().id
    const reply = await exchange({ url, data: { game, teamid: team, _: Date.now() } })
    const roster = isRecord(reply.team) ? records(reply.team.roster) : []
    return Object.entries(places).every(([place, golfer]) =>
      roster.some(({ id, player }) => sameId(id, place) && isRecord(player) && sameId(player.id, golfer)),
    )
  } catch (reason) {
    log.warn('Nobody knows whether the lineup is saved:', reason)
    return false
  }
}
