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

/** Push messages: whether this phone gets them, and what becomes of those that come. */
export const usePushNotifyService = defineStore('PushNotifyService', () => {
  const settings = useSettingsService()
  const state = reactive<PushState>({})

  // The work itself is fetched only to a phone with push messages.
  let fetching: ReturnType<typeof fetchDesk> | undefined
  const desk = () => (fetching ??= fetchDesk())
  const fetchDesk = async () => (await import('@/components/notify/push/createPush')).createPush(state)

  // ------------------------------------------------------------- where push stands

  /** The kind of push service that this phone has. */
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

  /** A screen should start push without being asked to. */
  function shouldInitialize(): boolean {
    if (isActive() || !canInitialize()) return false
    if (settings.get('notification.enabled')) return true
    const member = useLoginService().getMember()
    return !!member?.id && !!member.teams?.length && (member.messages?.league || 'Y') === 'Y'
  }

  /** It was tried in this run, however that ended. */
  const isInitialized = () => state.status !== undefined
  const isActive = () => state.status === 'active'
  const isRegistered = () => !!state.token
  /** The system shows no messages of this app: only the member can change that, in the phone's settings. */
  const isRefused = () => !!state.isRefused

  /** The member has decided, or push was begun, in this run or before. */
  function wasAttempted(): boolean {
    if (state.token || isActive()) return true
    return !!canInitialize() && (settings.get('notification.enabled') !== undefined || promptCount() < 0)
  }

  const getOptions = () => state.settings
  const getOption = (name: string) => (name ? (state.settings?.[name] ?? null) : null)

  /** Returns the former value. */
  function setOption(name: string, value: unknown): unknown {
    if (!name) return null
    const former = getOption(name)
    ;(state.settings ??= {})[name] = value
    settings.set(`notification.${name}`, value)
    return former
  }

  // ------------------------------------------------------------- what can be done

  /** Starts push where the member agrees. `force`: without the app's own question first. */
  async function init(force = false): Promise<boolean> {
    if (!canInitialize()) throw new Error('Not supported.')
    return (await desk()).init(force)
  }

  /** The member's switch. Resolves with where it stands then, and never rejects. */
  async function enable(on = true): Promise<boolean> {
    return canInitialize() ? (await desk()).enable(on) : false
  }

  /** Sends the member's choices to the game. */
  const register = async () => (await desk()).register()

  /** Lets the phone sound and be felt, as far as the member wants that. A newer sound ends an older one. */
  async function play(sound?: string | false, vibration?: boolean | number | number[]): Promise<void> {
    if (state.settings) await (await desk()).play(sound, vibration)
  }

  /** For so many ms; false where that can't be, or isn't wanted. */
  const vibrate = async (length: number) => !!state.settings && (await desk()).vibrate(length)

  /** Shows a number on the app's icon; false where that can't be. */
  const badge = async (count: number) => isEnabled(state) && (await desk()).badge(count)

  // ------------------------------------------------------------- when it acts by itself

  // Also the message that opened the app, which waits with the phone until now.
  bridge().push?.onMessage(async (message) => (await desk()).receive(message))

  // The next screen that starts push counts as another occasion to ask.
  listen('app:active', () => {
    if (state.status === 'prompt') state.status = undefined
  })

  /** The game's server may not know yet whose phone this is now, or that push is off. */
  function settle(): void {
    if (!settings.get('subscription')) return
    desk()
      .then((it) => it.settle())
      .catch((reason) => log.info('[PUSH] The server was not told:', reason))
  }
  if (settings.started) settle()
  for (const event of ['event:login', 'event:logout', 'app:active'] as const) listen(event, settle)

  /** What the connection or the battery has kept from happening. */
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
