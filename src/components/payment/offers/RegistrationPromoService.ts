import { defineStore } from 'pinia'
import { amount, count, isRecord } from '@/app/readers'
import { ask, ServiceError, type Reply } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { openStore } from '@/app/stores/openStore'
import { useGameService } from '@/components/game/GameService'
import type { Promo } from '@/components/payment/types'

const INVALID = 'Invalid code provided.'

/** Codes that lower the price of one package. What the server says of a code holds for a day. */
export const useRegistrationPromoService = defineStore('RegistrationPromoService', () => {
  const settings = useSettingsService()
  const store = openStore('promo')

  /** Rejects with the reason when the code is worth nothing. `force` asks again whatever is known. */
  async function verify(
    typed: string,
    type: 'registration' | 'upgrade' = 'registration',
    force = false,
    signal?: AbortSignal,
  ): Promise<Promo> {
    const game = useGameService().getDetails().id
    const code = (typed ?? '')
      .toLowerCase()
      .replace(/[^a-z\d -]+/, '')
      .trim()
    if (!code) throw new Error('No code provided.')
    const promo = await ask<Promo | false>({
      store,
      key: `/promo/${game}/${type}/${code}`,
      force,
      url: `${settings.sslUrl}/javascript/checkpromo.cgi`,
      data: { game, code, type },
      nothing: 'any',
      read,
      offline: 'Promo code not valid.',
      unreachable: 'Cannot verify. Check network connection.',
      open: true,
      signal,
    })
    if (!promo) throw new ServiceError(INVALID)
    return promo
  }

  return { verify }
})

/** A code that was refused is remembered, too. */
function read({ promo }: Reply): Promo | false {
  if (!isRecord(promo)) return false
  const { code, pkgid, price, fantasybucks } = promo
  return {
    code: String(code),
    pkgid: String(pkgid),
    price: amount(price),
    fantasybucks: count(fantasybucks),
  }
}
