import { defineStore } from 'pinia'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { count, isRecord } from '@/app/readers'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useCacheService } from '@/app/stores/CacheService'
import { openStore } from '@/app/stores/openStore'
import { bridge } from '@/bridge'

const log = logger('CampaignTrackingService')

const MINUTE = 60_000
const KEPT_FOR = 30 * 24 * 60 * MINUTE
const LOOKUPS = 5
/** The member has switched tracking off: no later lookup would say more. */
const TRACKING_OFF = 1

/** Facts of a search ad, by the phone's names for them; false when none led to this install. */
type Campaign = Record<string, unknown> | false

/** Which search ad led to this install: asked once, and told with sign-ins and orders for 30 days. */
export const useCampaignTrackingService = defineStore('CampaignTrackingService', () => {
  const settings = useSettingsService()
  const cache = useCacheService()
  const store = openStore('tracking')

  let campaign: Campaign | undefined
  let lookup: Promise<boolean> | undefined
  let retry: ReturnType<typeof setTimeout> | undefined

  /** True when an ad is known. Rejects while it can't be found out. */
  function init(): Promise<boolean> {
    clearTimeout(retry)
    return (lookup ??= find().finally(() => (lookup = undefined)))
  }

  async function find(): Promise<boolean> {
    campaign ??= stored()
    if (campaign === undefined && !settings.online) throw new Error('Not online.')
    return !!(campaign ??= await lookUp())
  }

  /** An expired entry is still readable, but says nothing any more. */
  function stored(): Campaign | undefined {
    const settled = count(cache.get(store, 'setup'))
    if (!settled) return undefined
    return Date.now() - settled <= KEPT_FOR && cache.get<Campaign>(store, 'campaign', false)
  }

  async function lookUp(): Promise<Campaign> {
    const { attribution } = bridge()
    if (!attribution) return settle(false)
    const attempt = count(cache.get(store, 'attempts')) + 1
    cache.set(store, 'attempts', attempt)
    try {
      const found = await attribution.read()
      return settle(isRecord(found) && found)
    } catch (reason) {
      log.warn('[ADS] Lookup failed:', reason)
      const { code } = (reason ?? {}) as { code?: unknown }
      if (count(code) === TRACKING_OFF || attempt >= LOOKUPS) campaign = settle(false)
      else retry = setTimeout(() => init().catch(() => {}), 5 * MINUTE)
      throw new Error('Lookup failure.')
    }
  }

  function settle(found: Campaign): Campaign {
    cache.set(store, 'campaign', found, { maxAge: KEPT_FOR })
    cache.set(store, 'setup', Date.now())
    return found
  }

  /** The ad's facts in lines of "campaign id=123"; an empty text without one. */
  function getData(): string {
    return Object.entries(campaign || {})
      .filter(([, value]) => value !== null && value !== undefined && String(value) !== '')
      .map(([name, value]) => `${name.replace('iad-', '').replace('-', ' ')}=${value}`)
      .join('\n')
  }

  const getDetails = () => campaign || undefined

  /** As on the day of the installation. */
  function reset(): void {
    campaign = undefined
    cache.clear(store)
  }

  const start = () => void init().catch((reason) => log.debug('[ADS]', reason))
  listen('app:started', start)
  listen('app:online', start)

  return { init, getData, getDetails, reset }
})
