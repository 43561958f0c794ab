import { defineStore } from 'pinia'
import { reactive } from 'vue'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { useSettingsService } from '@/app/settings/SettingsService'
import { bridge } from '@/bridge'
import { useLoginService } from '@/components/login/LoginService'
import { promptCount } from '@/components/notify/push/promptCount'
import { isEnabled, type PushKind, type PushState } from '@/components/notify/push/pushState'

const log = logger('PushNotifyService')

/** Receives push messages, if the member wants them. */
export const usePushNotifyService = defineStore('PushNotifyService', () => {
  const settings = useSettingsService()
  const state = reactive<PushState>({})

  // Loaded only on phones that can receive push messages.
  let loading: ReturnType<typeof loadParts> | undefined
  const parts = () => (loading ??= loadParts())
  const loadParts = async () => (await import('@/components/notify/push/createPush')).createPush(state)

  // ------------------------------------------------------------- state

  /** The phone's push service. False if it has none. */
  function canInitialize(): PushKind | false {
    if (!settings.started || !bridge().push) return false
    return (state.service ??= choose())
  }

  function choose(): PushKind | false {
    const { name, virtual, version } = bridge().platform
    const isSimulator = virtual && !(name === 'ios' && parseInt(version) >= 12)
    if (!settings.debug && (!settings.inApp || isSimulator)) return false
    if (settings.source === 'iOS') return 'ios'
    if (!['Google', 'Samsung', 'Android'].includes(settings.source)) return false
    if (bridge().push?.channels) return 'android'
    return settings.source === 'Google' && 'google'
  }

  /**
   * True if the app should start push without being asked, as the member has allowed messages or not declined them.
   */
  function shouldInitialize(): boolean {
    if (isActive() || !canInitialize()) return false
    if (settings.get('notification.enabled')) return true
    const member = useLoginService().getMember()
    return !!member?.id && !!member.teams?.length && (member.messages?.league || 'Y') === 'Y'
  }

  /** Push was started since the app was opened, whether or not that succeeded. */
  const isInitialized = () => state.status !== undefined
  const isActive = () => state.status === 'active'
  const isRegistered = () => !!state.token
  /** The member has refused the system's permission, and can only change that in the phone's settings. */
  const isRefused = () => !!state.isRefused

  /** Push was started before, or the member has decided about it. No screen uses it so far. */
  function wasAttempted(): boolean {
    if (state.token || isActive()) return true
    return !!canInitialize() && (settings.get('notification.enabled') !== undefined || promptCount() < 0)
  }

  // No screen uses `getOptions`, `getOption` or `setOption` so far.
  const getOptions = () => state.settings
  const getOption = (name: string) => (name ? (state.settings?.[name] ?? null) : null)

  /** Returns the previous value. */
  function setOption(name: string, value: unknown): unknown {
    if (!name) return null
    const former = getOption(name)
    ;(state.settings ??= {})[name] = value
    settings.set(`notification.${name}`, value)
    return former
  }

  // ------------------------------------------------------------- operations

  /** Starts push if the member agrees. `force` skips the app's own question. */
  async function init(force = false): Promise<boolean> {
    if (!canInitialize()) throw new Error('Not supported.')
    return (await parts()).init(force)
  }

  /** Turns push on or off. Resolves with whether it is on, and never rejects. */
  async function enable(on = true): Promise<boolean> {
    return canInitialize() ? (await parts()).enable(on) : false
  }

  /** Sends the member's choices to the game's server. */
  const register = async () => (await parts()).register()

  /** Plays a sound and vibrates, if the member wants that. A new sound stops the one that is playing. */
  async function play(sound?: string | false, vibration?: boolean | number | number[]): Promise<void> {
    if (state.settings) await (await parts()).play(sound, vibration)
  }

  /** `length` in ms. Returns false if the phone can't vibrate or the member doesn't want it. */
  const vibrate = async (length: number) => !!state.settings && (await parts()).vibrate(length)

  /** Shows a number on the app's icon. Returns false if that isn't possible. */
  const badge = async (count: number) => isEnabled(state) && (await parts()).badge(count)

  // ------------------------------------------------------------- events

  // The phone keeps the message that opened the app until something listens.
  bridge().push?.onMessage(async (message) => (await parts()).receive(message))

  // The number on the icon is of the member who has signed out.
  listen('event:logout', () => {
    bridge()
      .badge?.set(0)
      .catch((reason) => log.warn('[PUSH] Badge error:', reason))
  })

  // When the app returns, the next screen may ask the member about notifications again.
  listen('app:active', () => {
    if (state.status === 'prompt') state.status = undefined
  })

  /** Repeats what the game's server wasn't told: that another member has signed in, or that push is off. */
  function settle(): void {
    if (!settings.get('subscription')) return
    parts()
      .then((it) => it.settle())
      .catch((reason) => log.info('[PUSH] The server was not told:', reason))
  }
  if (settings.started) settle()
  for (const event of ['event:login', 'event:logout', 'app:active'] as const) listen(event, settle)

  /** Repeats steps that failed without a connection or on a low battery. */
  function catchUp(): void {
    settle()
    if (state.enabled && !state.token) init().catch((reason) => log.info('[PUSH] Not started:', reason))
  }
  listen('app:online', catchUp)
  listen('battery:ok', catchUp)

  return {
    canInitialize,
    shouldInitialize,
    isInitialized,
    isActive,
    isEnabled: () => isEnabled(state),
    isRegistered,
    isRefused,
    wasAttempted,
    getStatus: () => state.status,
    getOptions,
    getOption,
    setOption,
    init,
    enable,
    disable: () => enable(false),
    register,
    play,
    vibrate,
    badge,
  }
})
