import { DAY, MINUTE } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import { broadcast } from '@/app/events'
import { useHttpService } from '@/app/HttpService'
import { logger } from '@/app/logger'
import { errorText, isRecord } from '@/app/readers'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useCacheService, type Store } from '@/app/stores/CacheService'
import { bridge } from '@/bridge'
import { useSplashScreenService } from '@/components/layout/SplashScreenService'

const log = logger('UpdateService')

export interface UpdateState {
  /** A step begins only when this is "ready". */
  status?: 'startup' | 'ready' | 'failed' | 'check' | 'download' | 'extract' | 'redirect'
  /** Newer content was found but not downloaded. */
  isKnown: boolean
  channel: string
  /** Running operations. Later callers share them. */
  checking?: Promise<boolean>
  updating?: Promise<boolean>
}

interface Checks {
  isReady(): boolean
  isInitialized(): boolean
  shouldCheck(): boolean
  hasUpdate(): boolean
  canDownload(): boolean
  hasPending(): boolean
  isCompatible(): boolean
}

/** In ms. Wait until the first screens have loaded, after the start and once online again. */
const CHECK_AFTER = 5000
const DOWNLOAD_AFTER = 2500
/** In ms. How long to wait for the phone to start, and for the old page to disappear after a restart. */
const PATIENCE = 500
/** In ms. How long the phone may take to restart with new content. */
const LONGEST_RESTART = 5000

const VERSION = /^\d\d\.\d\d\.\d\d$/

/** Finds, downloads and opens new page content. */
export function updateSteps(state: UpdateState, store: Store | undefined, now: Checks) {
  const settings = useSettingsService()
  const cache = useCacheService()
  const { id, sslUrl } = settings
  const phone = () => bridge().updates!
  let timer: ReturnType<typeof setTimeout> | undefined

  async function init(): Promise<void> {
    if (now.isInitialized() || !now.isReady() || state.status === 'startup') return
    state.status = 'startup'
    const start = phone()
      .start(id, sslUrl)
      .catch((reason) => {
        log.warn('[UPDATE] Failure:', reason)
        state.status = 'failed'
      })
    await Promise.race([start, pause(PATIENCE)])
    if (state.status !== 'startup') return
    state.status = 'ready'
    next()
  }

  /** Plans the next step. Downloaded content waits for the next start, to not interrupt the member. */
  function next(): void {
    if (timer || state.status !== 'ready' || now.hasPending()) return
    if (now.hasUpdate()) later(DOWNLOAD_AFTER, () => now.hasUpdate() && now.canDownload(), update)
    else if (now.shouldCheck()) later(CHECK_AFTER, now.shouldCheck, checkForUpdate)
  }

  function later(wait: number, isDue: () => boolean, step: () => Promise<unknown>): void {
    timer = setTimeout(() => {
      timer = undefined
      if (isDue()) step().catch((reason) => log.warn('[UPDATE]', reason))
    }, wait)
  }

  // ------------------------------------------------------------- looking for newer content

  function checkForUpdate(): Promise<boolean> {
    clearTimeout(timer)
    timer = undefined
    return (state.checking ??= check().finally(() => (state.checking = undefined)))
  }

  async function check(): Promise<boolean> {
    if (!now.isInitialized() || !now.isReady()) throw new Error('Not ready.')
    if (!settings.online) throw new Error('Not connected.')
    if (now.hasPending()) return true
    if (!now.hasUpdate()) {
      await during('check', ask)
      if (!state.isKnown) return false
    }
    if (now.canDownload()) await update().catch((reason) => log.warn('[UPDATE]', reason))
    else broadcast('app:download')
    return true
  }

  async function ask(): Promise<void> {
    await checkVersion()
    if (!now.isCompatible()) return
    state.isKnown = (await phone().check(id, storeChannel())) === 'true'
    const maxAge = settings.debug ? 10 * MINUTE : DAY
    cache.set(store, 'checked', useDateService().now().getTime(), { maxAge })
  }

  /** Google's and Samsung's store have their own channels. */
  function storeChannel(): string {
    const { source } = settings
    if (source !== 'Google' && source !== 'Samsung') return state.channel
    return source.toLowerCase() + (state.channel === 'production' ? '' : `-${state.channel}`)
  }

  /** Reads the version of the running content, and asks the server whether this app can run the newest one. */
  async function checkVersion(): Promise<void> {
    const { deploy_uuid, binary_version } = await phone().info(id)
    const current = deploy_uuid || binary_version
    if (VERSION.test(current)) settings.version = current
    if (binary_version) await checkCompatibility(binary_version)
  }

  async function checkCompatibility(binary_version: string): Promise<void> {
    const { channel } = state
    const device = { snapshot: settings.version, platform: platforms[settings.source], binary_version }
    const { status, body } = await useHttpService().call(
      'POST',
      `${sslUrl}/deploy/channels/${encodeURIComponent(channel)}/check-device`,
      { channel_tag: channel, app_id: id, device },
      { 'Content-Type': 'application/json' },
    )
    const reply = isRecord(body) ? body : {}
    const verdict = isRecord(reply.data) ? reply.data.compatible : undefined
    if (typeof verdict !== 'boolean') {
      return log.warn(`[UPDATE] ${errorText(reply.error) || `No verdict: status ${status}`}`)
    }
    cache.set(store, 'compatible', verdict)
    if (!verdict) broadcast('app:upgrade')
  }

  // ------------------------------------------------------------- downloading and restarting

  const update = (): Promise<boolean> =>
    (state.updating ??= fetchContent().finally(() => (state.updating = undefined)))

  async function fetchContent(): Promise<boolean> {
    if (!now.hasUpdate()) throw new Error('No update available.')
    if (!now.canDownload()) throw new Error('Not over this connection.')
    await during('download', async () => {
      if ((await phone().download(id, progress('Download'))) !== 'true') throw new Error('Download failed.')
    })
    await during('extract', async () => {
      const outcome = await phone().extract(id, progress('Extraction'))
      // Don't download refused content again and again.
      state.isKnown = false
      if (outcome !== 'done') throw new Error('Extraction failed.')
      const { deploy_uuid } = await phone().info(id)
      if (deploy_uuid) cache.set(store, 'redirect', deploy_uuid)
    })
    broadcast('app:update')
    return true
  }

  const progress = (step: string) => (percent: number) => log.debug(`[UPDATE] ${step}: ${percent}% complete`)

  async function apply(): Promise<boolean> {
    if (!now.hasPending() || state.status === 'redirect') throw new Error('No update awaiting application.')
    const splash = useSplashScreenService()
    const former = state.status
    state.status = 'redirect'
    void splash.show()
    // If the new content fails, the next start must not open it again.
    cache.remove(store, 'redirect')
    cache.set(store, 'previous', settings.version)
    // Without this, a member who has just signed in would be signed out by the restart.
    settings.save()
    const redirect = phone()
      .redirect(id)
      .catch((reason) => log.warn('[UPDATE] Redirection failed:', reason))
    await Promise.race([redirect, pause(LONGEST_RESTART)])
    await pause(PATIENCE)
    state.status = former
    void splash.hide()
    throw new Error('The app still runs.')
  }

  async function during(status: 'check' | 'download' | 'extract', step: () => Promise<void>): Promise<void> {
    if (state.status !== 'ready') throw new Error(`In: ${state.status}`)
    state.status = status
    try {
      await step()
    } finally {
      state.status = 'ready'
    }
  }

  return { init, next, checkForUpdate, update, apply }
}

const platforms: Partial<Record<string, string>> = {
  iOS: 'ios',
  Google: 'google-play',
  Amazon: 'amazon-fireos',
  Samsung: 'samsung',
  Android: 'android',
  Windows: 'windows',
  App: 'app',
}

const pause = (ms: number) => new Promise<void>((done) => setTimeout(done, ms))
