import type { Params } from '@/app/HttpService'
import { exchange, isRefused, type Reply } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { useLoaderService } from '@/components/layout/LoaderService'
import type { Sale } from '@/components/payment/types'

/**
 * Saves the lineup for which an order has paid. If the reply gets lost, it is sent again. That is safe: saving the
 * same lineup twice changes nothing.
 */
export async function sendLineup(
  team: number | string,
  { id: saleid, transaction }: Sale,
  places: Params,
  more: Params,
): Promise<Reply> {
  useLoaderService().update('Saving…')
  const send = () =>
    exchange({
      action: 'POST',
      url: `${useSettingsService().sslUrl}/scripts/finished.cgi`,
      // An empty reply means that the lineup is saved.
      missing: false,
      data: {
        game: useGameService().getDetails().id,
        team,
        saleid,
        transaction,
        action: 'validate',
        redirect: 'no',
        ...more,
        ...places,
      },
    })
  try {
    return await send()
  } catch (reason) {
    if (isRefused(reason)) throw reason
    return send()
  }
}
