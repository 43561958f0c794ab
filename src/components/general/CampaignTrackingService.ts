import { defineStore } from 'pinia'
import { DAY, MINUTE } from '@/app/clock/calendar'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { count, isRecord } from '@/app/readers'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useCacheService } from '@/app/stores/CacheService'
import { openStore } from '@/app/stores/openStore'
import { bridge } from '@/bridge'

const log = logger('CampaignTrackingService')

const KEPT_FOR = 30 * DAY
const LOOKUPS = 5
/** The phone's error code when the member doesn't allow tracking. Asking again is pointless. */
const TRACKING_OFF = 1

/** Details of a search ad, named as the phone names them. False when no ad led to this installation. */
type Campaign = Record<string, unknown> | false

/** Finds out once which search ad led to this installation. Sign-ins and orders report it for 30 days. */
export const useCampaignTrackingService = defineStore('CampaignTrackingService', () => {
  const settings = useSettingsService()
  const cache = useCacheService()
  const store = openStore('tracking')

  let campaign: Campaign | undefined
  let lookup: Promise<boolean> | undefined
  let retry: ReturnType<typeof setTimeout> | undefined

  /** Resolves true when an ad is known. Rejects when the phone can't tell yet. */
  function init(): Promise<boolean> {
    clearTimeout(retry)
    return (lookup ??= find().finally(() => (lookup = undefined)))
  }

  async function find(): Promise<boolean> {
    campaign ??= stored()
    if (campaign === undefined && !settings.online) throw new Error('Not online.')
    return !!(campaign ??= await lookUp())
  }

  /** The stored campaign. False if it is too old to be reported, `undefined` if the phone must be asked. */
  function stored(): Campaign | undefined {
    const settled = count(cache.get(store, 'setup'))
    if (!settled) return undefined
    if (Date.now() - settled > KEPT_FOR) return false
    const kept = cache.get<Campaign>(store, 'campaign', false)
    // An older version of the app had no way to ask an iPhone: ask now.
    const neverAsked = !kept && bridge().attribution && !count(cache.get(store, 'attempts'))
    return neverAsked ? undefined : kept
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

  /** The ad's details in lines like "campaign id=123"; empty without an ad. */
  function getData(): string {
    return Object.entries(campaign || {})
      .filter(([, value]) => value !== null && value !== undefined && String(value) !== '')
      .map(([name, value]) => `${name.replace('iad-', '').replace('-', ' ')}=${value}`)
      .join('\n')
  }

  const getDetails = () => campaign || undefined

  /** Forgets everything, as after a new installation. */
  function reset(): void {
    campaign = undefined
    cache.clear(store)
  }

  const start = () => void init().catch((reason) => log.debug('[ADS]', reason))
  listen('app:started', start)
  listen('app:online', start)

  return { init, getData, getDetails, reset }
})
