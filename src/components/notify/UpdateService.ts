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

/** How long the notice of a new app stays away after the member has closed it. */
const DISMISSED_FOR = 4 * DAY
/** Connections without a data limit. */
const UNLIMITED = ['wifi', 'ethernet', 'unknown']

/**
 * Updates the pages of the installed app between two releases in the stores. New content is downloaded while the member
 * uses the app, and opened at the next start or sign-in.
 */
export const useUpdateService = defineStore('UpdateService', () => {
  const settings = useSettingsService()
  const cache = useCacheService()
  const store = openStore('update')
  const state: UpdateState = { isKnown: false, channel: cache.get(store, 'channel', 'production') }

  // ------------------------------------------------------------- state

  /** False in a browser, and when the battery is low. */
  const isReady = () =>
    settings.started &&
    settings.inApp &&
    !!bridge().updates &&
    settings.battery !== 'low' &&
    settings.battery !== 'critical' &&
    state.status !== 'failed'

  const isInitialized = () =>
    settings.started && !!state.status && state.status !== 'startup' && state.status !== 'failed'

  /** The app looks for newer content once a day. */
  const shouldCheck = () =>
    isInitialized() &&
    isReady() &&
    settings.online &&
    !state.checking &&
    !state.updating &&
    cache.isExpired(store, 'checked')

  /** There is newer content to download. */
  const hasUpdate = () => state.isKnown && isReady()

  function canDownload(): boolean {
    const type = bridge().network?.type()
    return settings.online && (!type || UNLIMITED.includes(type))
  }

  /** Newer content was downloaded and opens at the next start. */
  function hasPending(): boolean {
    if (!bridge().updates) return false
    const waiting = cache.get<string>(store, 'redirect')
    if (waiting && waiting > settings.version) return isReady()
    // The store has installed an app that is newer than this content.
    if (waiting) cache.remove(store, 'redirect')
    const previous = cache.remove<string>(store, 'previous')
    if (previous && previous !== settings.version) {
      useAnalyticsService().trackEvent('app_update', { previous_app_version: previous })
    }
    return false
  }

  // ------------------------------------------------------------- steps, loaded in installed apps only

  let loading: ReturnType<typeof loadSteps> | undefined
  const steps = () => (loading ??= loadSteps())
  const loadSteps = async () => (await import('./updateSteps')).updateSteps(state, store, checks)
  const checks = { isReady, isInitialized, shouldCheck, hasUpdate, canDownload, hasPending, isCompatible }

  function init(): void {
    if (isReady() && !isInitialized()) void steps().then((it) => it.init())
  }

  /** Looks for newer content and downloads it over Wi-Fi. Returns whether there is any. */
  const checkForUpdate = async (): Promise<boolean> => (await steps()).checkForUpdate()

  const update = async (): Promise<boolean> => (await steps()).update()

  /** Restarts the app with the downloaded content. Rejects if the old content keeps running. */
  const apply = async (): Promise<boolean> => (await steps()).apply()

  /** No screen uses it so far. */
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

  // ------------------------------------------------------------- a new app, where no store reports it

  /** False if the newest content needs a newer app than this one. */
  function isCompatible(): boolean {
    return cache.get(store, 'compatible') !== false || hasUpdate()
  }

  /** Only for apps that came from no store: stores offer new versions themselves. */
  const canPrompt = () => !isCompatible() && settings.source === 'Android' && cache.isExpired(store, 'prompt')

  function showPrompt(): void {
    if (!canPrompt()) return
    const link = own`<a href="${settings.sslUrl}/mobile/">App Update</a>`
    useAnnouncementService().show(own`New ${link} available.`, { level: 'info', icon: 'icon-game-logo' })
  }

  function hidePrompt(): void {
    cache.set(store, 'prompt', useDateService().now().getTime(), { maxAge: DISMISSED_FOR })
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
