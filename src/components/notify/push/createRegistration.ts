import { broadcast } from '@/app/events'
import { logger } from '@/app/logger'
import { useSettingsService } from '@/app/settings/SettingsService'
import { bridge, type Stop } from '@/bridge'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { fitChannels } from './fitChannels'
import { prompt } from './prompt'
import { setPromptCount } from './promptCount'
import type { PushState } from './pushState'

const log = logger('PushNotifyService')

/** An iPhone may never answer. */
const PATIENCE = 20_000

interface Subscription {
  register(): Promise<unknown>
  settle(): Promise<void>
}

/** Gets the phone's token, with the member's consent. */
export function createRegistration(state: PushState, subscription: Subscription) {
  const settings = useSettingsService()
  const analytics = useAnalyticsService()

  /** Everybody who starts push meanwhile waits for the same. */
  let starting: Promise<boolean> | undefined
  /** The start-up waits for the phone's answer. */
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
      await prompt(state).catch((reason: Error) => {
        throw new Error(`Rejected: ${reason.message}`)
      })
    }
    return prepare()
  }

  /** The phone's own options stand; the member's fill up the rest. */
  function loadOptions(): void {
    if (state.settings || !state.service) return
    const options: NonNullable<PushState['settings']> = { ...settings.notifications[state.service] }
    for (const [key, value] of Object.entries(settings.config)) {
      const name = /^notification\.(\w+)$/.exec(key)?.[1]
      // Earlier versions kept the token in its place.
      if (name === 'enabled') state.enabled ??= value === true || typeof value === 'string'
      else if (name && !(name in options)) options[name] = value
    }
    state.settings = options
  }

  async function prepare(): Promise<boolean> {
    state.status = 'init'
    setPromptCount(-1)
    await fitChannels(state)
    const answer = new Promise<boolean>((resolve, reject) => (waiting = { resolve, reject }))
    register()
    return answer
  }

  function register(): void {
    const push = bridge().push!
    stops.forEach((stop) => stop())
    // First of all somebody listens: an iPhone tells its token once.
    stops = [push.onToken(onToken), push.onFailure(onFailure)]
    clearTimeout(timer)
    timer = setTimeout(() => {
      analytics.trackError(`${state.service} push registration timeout`)
      fail('timeout', 'Timeout. Registration failed.')
    }, PATIENCE)
    push.register().catch((reason) => {
      log.warn('[PUSH] Cannot register:', reason)
      if (!tryOther()) fail('disabled', 'Initialization failed.')
    })
  }

  function fail(status: 'timeout' | 'disabled' | 'inactive', reason: string): void {
    clearTimeout(timer)
    if (!waiting) return
    state.status = status
    waiting.reject(new Error(reason))
    waiting = undefined
  }

  /** The game also knows Google's service by its former name. */
  function tryOther(): boolean {
    if (!waiting || state.status !== 'init' || state.service !== 'android') return false
    state.service = 'google'
    register()
    return true
  }

  function onFailure(reason: string): void {
    clearTimeout(timer)
    analytics.trackError(reason)
    if (!tryOther()) fail('inactive', reason || 'Notification error')
  }

  let newest = ''
  let isAsking = false
  /** Who has refused is asked again only at the member's own switch. */
  let mayAsk = true

  /** Tokens come twice, and change: also long after the start. */
  async function onToken(token: string): Promise<void> {
    clearTimeout(timer)
    newest = token
    // Switched off meanwhile; or the member still reads the system's question.
    if (isAsking || state.enabled === false) return
    const former = state.status
    state.status = 'permission'
    isAsking = true
    state.isRefused = !(await isAllowed(mayAsk))
    isAsking = false

    state.status = state.isRefused ? 'inactive' : 'active'
    if (state.isRefused) {
      state.token = undefined
      tell(subscription.settle())
    } else if (newest !== state.token) {
      state.token = newest
      tell(subscription.register())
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
    // The system's own question, where it still has one.
    return mayAsk && (await push.askPermission()) === 'granted'
  } catch (reason) {
    log.warn('[PUSH] No answer about the permission:', reason)
    return false
  }
}

/** What can't be sent now is sent with the next occasion. */
const tell = (sending: Promise<unknown>) =>
  void sending.catch((reason) => log.warn('[PUSH] Not subscribed:', reason))
