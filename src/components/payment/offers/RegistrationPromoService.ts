import { defineStore } from 'pinia'
import { amount, count, isRecord } from '@/app/readers'
import { ask, ServiceError, type Renewal, type Reply } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { openStore } from '@/app/stores/openStore'
import { useGameService } from '@/components/game/GameService'
import type { Promo } from '@/components/payment/types'

/** The error text if the game doesn't know the code. After any other error, the code may still be valid. */
export const INVALID_CODE = 'Invalid code provided.'

const UNKNOWN = 'Cannot verify. Check network connection.'

/**
 * Checks promo codes. A code lowers the price of one package. Valid codes are cached for a day. Refused ones aren't, since
 * their promotion may begin later.
 */
export const useRegistrationPromoService = defineStore('RegistrationPromoService', () => {
  const settings = useSettingsService()
  const store = openStore('promo')

  /**
   * Checks a promo code. Rejects with the reason if it isn't valid. `force` asks the server even if the answer is
   * cached.
   */
  async function verify(
    typed: string,
    type: 'registration' | 'upgrade' = 'registration',
    force: Renewal = false,
    signal?: AbortSignal,
  ): Promise<Promo> {
    const game = useGameService().getDetails().id
    const code = (typed ?? '')
      .toLowerCase()
      .replace(/[^a-z\d -]+/, '')
      .trim()
    if (!code) throw new Error('No code provided.')
    return ask({
      store,
      key: `/promo/${game}/${type}/${code}`,
      force,
      url: `${settings.sslUrl}/javascript/checkpromo.cgi`,
      data: { game, code, type },
      // Other errors, such as "Busy.", say nothing about the code.
      emptyIf: ['code'],
      read,
      offline: UNKNOWN,
      unreachable: UNKNOWN,
      isPublic: true,
      signal,
    })
  }

  return { verify }
})

function read({ promo }: Reply): Promo {
  if (!isRecord(promo)) throw new ServiceError(INVALID_CODE)
  const { code, pkgid, price, fantasybucks } = promo
  return {
    code: String(code),
    pkgid: String(pkgid),
    price: amount(price),
    fantasybucks: count(fantasybucks),
  }
}
