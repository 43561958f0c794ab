import { defineStore } from 'pinia'
import { DAY } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useCacheService } from '@/app/stores/CacheService'
import { openStore } from '@/app/stores/openStore'
import { bridge } from '@/bridge'
import { own } from '@/components/flash'
import { useAnnouncementService } from '@/components/flash/AnnouncementService'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import type { UpdateState } from './updateSteps'

const log = logger('UpdateService')

/** For so long nobody hears again of a new app that was waved away. */
const DISMISSED = 4 * DAY
/** Connections that cost the member nothing. */
const FREE = ['wifi', 'ethernet', 'unknown']

/**
 * New page content between two releases in the stores: fetched while the app is used, and shown from the next start
 * or sign-in on.
 */
export const useUpdateService = defineStore('UpdateService', () => {
  const settings = useSettingsService()
  const cache = useCacheService()
  const store = openStore('update')
  const state: UpdateState = { isKnown: false, channel: cache.get(store, 'channel', 'production') }

  // ------------------------------------------------------------- what holds now

  /** False in a browser, and to spare the battery. */
  const isReady = () =>
    settings.started &&
    settings.inApp &&
    !!bridge().updates &&
    settings.battery !== 'low' &&
    settings.battery !== 'critical' &&
    state.status !== 'failed'

  const isInitialized = () =>
    settings.started && !!state.status && state.status !== 'startup' && state.status !== 'failed'

  /** The channel is asked once a day. */
  const shouldCheck = () =>
    isInitialized() &&
    isReady() &&
    settings.online &&
    !state.checking &&
    !state.updating &&
    cache.isExpired(store, 'checked')

  /** There is newer content, which hasn't been fetched. */
  const hasUpdate = () => state.isKnown && isReady()

  function canDownload(): boolean {
    const type = bridge().network?.type()
    return settings.online && (!type || FREE.includes(type))
  }

  /** Newer content is there, for the next start. */
  function hasPending(): boolean {
    if (!bridge().updates) return false
    const waiting = cache.get<string>(store, 'redirect')
    if (waiting && waiting > settings.version) return isReady()
    // The app from the store can have overtaken it.
    if (waiting) cache.remove(store, 'redirect')
    const previous = cache.remove<string>(store, 'previous')
    if (previous && previous !== settings.version) {
      useAnalyticsService().trackEvent('app_update', { previous_app_version: previous })
    }
    return false
  }

  // ------------------------------------------------------------- the steps, fetched to installed apps alone

  let fetching: ReturnType<typeof fetchSteps> | undefined
  const steps = () => (fetching ??= fetchSteps())
  const fetchSteps = async () => (await import('./updateSteps')).updateSteps(state, store, questions)
  const questions = { isReady, isInitialized, shouldCheck, hasUpdate, canDownload, hasPending, isCompatible }

  function init(): void {
    if (isReady() && !isInitialized()) void steps().then((it) => it.init())
  }

  /** Looks for newer content, and fetches it where that costs nothing. True when there is some. */
  const checkForUpdate = async (): Promise<boolean> => (await steps()).checkForUpdate()

  const update = async (): Promise<boolean> => (await steps()).update()

  /** Starts the app anew on the waiting content; rejects when it goes on running instead. */
  const apply = async (): Promise<boolean> => (await steps()).apply()

  function setChannel(name: string): void {
    if (!name) return
    state.channel = name
    cache.set(store, 'channel', name)
  }

  const begin = () => settings.online && init()
  if (settings.started) begin()
  else listen('app:started', begin)
  listen('app:online', () => {
    if (!isInitialized()) init()
    else if (hasUpdate()) void steps().then((it) => it.next())
  })

  // ------------------------------------------------------------- a new app, for which no store tells

  /** False once the server has said that the newest content needs another app than this one. */
  function isCompatible(): boolean {
    return cache.get(store, 'compatible') !== false || hasUpdate()
  }

  /** The stores bring their new versions themselves. */
  const canPrompt = () => !isCompatible() && settings.source === 'Android' && cache.isExpired(store, 'prompt')

  function showPrompt(): void {
    if (!canPrompt()) return
    const link = own`<a href="${settings.sslUrl}/mobile/">App Update</a>`
    useAnnouncementService().show(own`New ${link} available.`, { level: 'info', icon: 'icon-game-logo' })
  }

  function hidePrompt(): void {
    cache.set(store, 'prompt', useDateService().now().getTime(), { maxAge: DISMISSED })
    log.debug('[UPDATE] Upgrade prompt hidden.')
  }

  listen('flash:cleanup', (removed) => {
    if (/\bApp Update\b/.test(String((removed as { text?: unknown }).text))) hidePrompt()
  })

  return {
    isReady,
    isInitialized,
    init,
    shouldCheck,
    checkForUpdate,
    hasUpdate,
    canDownload,
    update,
    hasPending,
    apply,
    setChannel,
    isCompatible,
    canPrompt,
    showPrompt,
    hidePrompt,
  }
})
