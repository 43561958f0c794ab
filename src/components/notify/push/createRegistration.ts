import { broadcast } from '@/app/events'
import { logger } from '@/app/logger'
import { useSettingsService } from '@/app/settings/SettingsService'
import { bridge, type Stop } from '@/bridge'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { syncChannels } from './syncChannels'
import { askForNotifications } from './askForNotifications'
import { setPromptCount } from './promptCount'
import type { PushState } from './pushState'

const log = logger('PushNotifyService')

/** How long to wait for the token, in ms. An iPhone may never send one. */
const PATIENCE = 20_000

interface Subscription {
  register(): Promise<unknown>
  settle(): Promise<void>
}

/** Asks the member for permission, and the phone for the token that messages are sent to. */
export function createRegistration(state: PushState, subscription: Subscription) {
  const settings = useSettingsService()
  const analytics = useAnalyticsService()

  /** The start of push messages that is under way. Later callers share it. */
  let starting: Promise<boolean> | undefined
  /** Settles the running start once the phone has answered. */
  let waiting: { resolve(isActive: boolean): void; reject(reason: Error): void } | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  let stops: Stop[] = []

  function init(force: boolean): Promise<boolean> {
    loadOptions()
    return (starting ??= start(force).finally(() => (starting = undefined)))
  }

  async function start(force: boolean): Promise<boolean> {
    mayAsk = force || !state.isRefused
    if (state.status === 'active') return true
    if (!force && state.enabled === false) return false
    if (!settings.online || settings.battery === 'critical') return false
    if (!force) {
      await askForNotifications(state).catch((reason: Error) => {
        throw new Error(`Rejected: ${reason.message}`)
      })
    }
    return prepare()
  }

  /** The app's options for this kind of phone, completed by the member's. */
  function loadOptions(): void {
    if (state.settings || !state.service) return
    const options: NonNullable<PushState['settings']> = { ...settings.notifications[state.service] }
    for (const [key, value] of Object.entries(settings.config)) {
      const name = /^notification\.(\w+)$/.exec(key)?.[1]
      // Earlier versions stored the token here.
      if (name === 'enabled') state.enabled ??= value === true || typeof value === 'string'
      else if (name && !(name in options)) options[name] = value
    }
    state.settings = options
  }

  async function prepare(): Promise<boolean> {
    state.status = 'init'
    setPromptCount(-1)
    await syncChannels(state)
    const answer = new Promise<boolean>((resolve, reject) => (waiting = { resolve, reject }))
    register()
    return answer
  }

  function register(): void {
    const push = bridge().push!
    stops.forEach((stop) => stop())
    // Listen before registering: an iPhone sends its token only once.
    stops = [push.onToken(onToken), push.onFailure(onFailure)]
    clearTimeout(timer)
    timer = setTimeout(() => {
      analytics.trackError(`${state.service} push registration timeout`)
      fail('timeout', 'Timeout. Registration failed.')
    }, PATIENCE)
    push.register().catch((reason) => {
      log.warn('[PUSH] Cannot register:', reason)
      if (!tryOlderName()) fail('disabled', 'Initialization failed.')
    })
  }

  function fail(status: 'timeout' | 'disabled' | 'inactive', reason: string): void {
    clearTimeout(timer)
    if (!waiting) return
    state.status = status
    waiting.reject(new Error(reason))
    waiting = undefined
  }

  /** The game's server has two names for Google's service. Tries the older one. */
  function tryOlderName(): boolean {
    if (!waiting || state.status !== 'init' || state.service !== 'android') return false
    state.service = 'google'
    register()
    return true
  }

  function onFailure(reason: string): void {
    clearTimeout(timer)
    analytics.trackError(reason)
    if (!tryOlderName()) fail('inactive', reason || 'Notification error')
  }

  let lastToken = ''
  let isAsking = false
  /** After a refusal, ask again only when the member turns the switch on. */
  let mayAsk = true

  /** The phone may send its token twice, and a new one at any time. */
  async function onToken(token: string): Promise<void> {
    clearTimeout(timer)
    lastToken = token
    // The system's question is still open, or push is off.
    if (isAsking || (state.enabled === false && !waiting)) return
    const former = state.status
    if (state.enabled !== false) {
      state.status = 'permission'
      isAsking = true
      state.isRefused = !(await isAllowed(mayAsk))
      isAsking = false
    }

    state.status = state.isRefused ? 'inactive' : 'active'
    if (state.isRefused) {
      state.token = undefined
      inBackground(subscription.settle())
    } else if (lastToken !== state.token) {
      state.token = lastToken
      // The member may have switched push off while it was starting. `settle` then unregisters the phone.
      inBackground(state.enabled === false ? subscription.settle() : subscription.register())
    }
    analytics.trackEvent('notification_init', { message_source: state.service })
    if (waiting) waiting.resolve(!state.isRefused)
    else if (state.status !== former) broadcast('event:notify')
    waiting = undefined
  }

  return { init }
}

async function isAllowed(mayAsk: boolean): Promise<boolean> {
  const push = bridge().push!
  try {
    if ((await push.permission()) === 'granted') return true
    // Shows the system's question, unless the member has refused it for good.
    return mayAsk && (await push.askPermission()) === 'granted'
  } catch (reason) {
    log.warn('[PUSH] No answer about the permission:', reason)
    return false
  }
}

/** Doesn't wait for the request. If it fails, `settle` repeats it later. */
const inBackground = (sending: Promise<unknown>) =>
  void sending.catch((reason) => log.warn('[PUSH] Not subscribed:', reason))
