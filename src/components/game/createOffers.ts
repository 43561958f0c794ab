import { isPresent } from '@/app/present'
import { isRecord, list } from '@/app/readers'
import { ask, Outdated, ServiceError, type Renewal, type Reply } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import type { Store } from '@/app/stores/CacheService'
import { withLists, type GameRecord, type PackageRecord, type UpgradeOffer } from './gameRecord'

interface Offer<T> {
  /** Last part of the cache key. */
  key: string
  path: string
  team?: number | string
  /**
   * The offer that the game record has already. It is returned without a request, and also if a request fails, except
   * before a payment.
   */
  held?: T
  force: Renewal
  /** Returns `undefined` when the reply contains no offer. */
  read(reply: Reply): T | undefined
  /** Error text when there is nothing to buy. */
  none: string
}

/** A team that wants to buy. These facts decide what the server offers to it. */
interface Customer {
  id: number | string
  code?: string
  protected?: boolean
}

/** What can be bought for a team after its sign-up. */
export function createOffers(game: GameRecord, store: Store | undefined) {
  const settings = useSettingsService()
  /** Key of the upgrade offer in the game record. Other teams may get a different one. */
  let upgrading: string | undefined
  /** When the app last asked for each offer, by its cache key. */
  const askedAt = new Map<string, number>()

  /** Packs of prepaid trades. */
  async function getTradePackages(team?: number | string, force: Renewal = false): Promise<PackageRecord[]> {
    const trades = await find({
      key: 'trades',
      path: '/scripts/howpayTrade.cgi',
      team,
      held: game.registration?.trades,
      force,
      read: ({ trades }) => (trades ? list(trades as PackageRecord[]) : undefined),
      none: 'Trading not available.',
    })
    if (game.registration) game.registration.trades = trades
    return trades
  }

  /** Packages, add-ons and trades with which this team can be upgraded. */
  async function getUpgradePackages(team: Customer, force: Renewal = false): Promise<UpgradeOffer> {
    const none = 'Registration not available.'
    if (!game.url) throw new ServiceError(none, {}, 0)
    // The key contains what the team has, so an upgraded team gets a new offer at once.
    const key = ['upgrade', team.id, team.code, !!team.protected].join('/')
    if (upgrading !== key) delete game.registration?.upgrades
    upgrading = key
    const offer = await find({
      key,
      path: `${game.url}/team/${encodeURIComponent(team.id)}/upgrade/`,
      team: team.id,
      held: game.registration?.upgrades,
      force,
      read: ({ registration }) =>
        isRecord(registration) ? withLists<UpgradeOffer>(registration) : undefined,
      none,
    })
    if (game.registration && upgrading === key) game.registration.upgrades = offer
    return offer
  }

  /**
   * Rejects with a `ServiceError` if nobody knows whether there is anything to buy. If there is nothing, rejects with
   * another error, and remembers that for a while.
   */
  async function find<T>({ key, path, team, held, force, read, none }: Offer<T>): Promise<T> {
    const entry = `/game/${game.id}/${key}`
    if (held && (!force || (force === 'certain' && isPresent(askedAt.get(entry))))) return held
    const now = Date.now()
    try {
      const offer = await ask<T | false>({
        store,
        key: entry,
        force,
        url: settings.sslUrl + path,
        data: { game: game.id, team },
        emptyIf: ['not available'],
        read(reply) {
          askedAt.set(entry, now)
          return read(reply) ?? false
        },
        offline: none,
      })
      if (offer) return offer
      throw new Error(none)
    } catch (error) {
      if (error instanceof Outdated || force === 'certain' || !held) throw error
      return held
    }
  }

  return { getTradePackages, getUpgradePackages }
}
