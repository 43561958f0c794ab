import { broadcast } from '@/app/events'
import type { Params } from '@/app/HttpService'
import { logger } from '@/app/logger'
import { isRecord, records } from '@/app/readers'
import { exchange, isRefused, type Reply } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { bridge } from '@/bridge'
import { useGameService } from '@/components/game/GameService'
import { useLoginService } from '@/components/login/LoginService'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { channelChoices, storeChoices } from './channelChoices'
import type { PushState } from './pushState'

const log = logger('PushNotifyService')

/** What the game's server was told about this phone. Stored, so that a failed request is repeated after a restart. */
interface Subscription {
  token: string
  source: string
  member: string
  /** The server has replied. Without a reply the request may or may not have arrived. */
  isConfirmed: boolean
  /** The member's choices that the server has. They may change without a tap, such as when a block is lifted. */
  choices?: string
}

const KEY = 'subscription'

/** Tells the game's server which member gets messages on this phone, and takes over the server's settings. */
export function createSubscription(state: PushState) {
  const settings = useSettingsService()
  const login = useLoginService()
  const analytics = useAnalyticsService()
  const subscribed = () => settings.get<Subscription>(KEY)
  const owner = () => String(login.getMember()?.id ?? '')
  const isOff = () => state.isRefused || (state.enabled ?? settings.get('notification.enabled')) === false

  let last: Promise<unknown> = Promise.resolve()

  /** Sends one request after the other. If an older one arrived last, the phone would get another member's messages. */
  function inTurn(step: () => Promise<void>): Promise<void> {
    const turn = last.then(step)
    last = turn.catch(() => {})
    return turn
  }

  /** Sends the token and the member's choices. */
  async function register(): Promise<boolean> {
    if (!state.status) throw new Error('Service not initialized.')
    const { token } = state
    if (!token) throw new Error('No registration token provided.')
    if (!settings.online) {
      // The phone is offline. `settle` sends this token later, once online.
      settings.set(KEY, { ...subscribed(), token, isConfirmed: false })
      throw new Error('Not connected.')
    }
    await inTurn(() => subscribe(token))
    return state.status === 'active'
  }

  /** Tells the server if push was switched off or another member has signed in. */
  const settle = (): Promise<void> =>
    inTurn(async () => {
      if (!settings.online || settings.battery === 'critical') return
      if (isOff()) return cancel()
      const subscription = subscribed()
      // After a restart the member may not be known yet.
      const isSigningIn = !login.isLoggedIn() && !!settings.get('authid')
      if (!subscription || isSigningIn) return
      const isKnown = subscription.isConfirmed && subscription.choices === choices()
      if (!isKnown || subscription.member !== owner()) await subscribe(subscription.token)
    })

  async function subscribe(token: string): Promise<void> {
    const source = state.service || subscribed()?.source || ''
    const member = owner()
    const subscription = { token, source, member }
    settings.set(KEY, { ...subscription, isConfirmed: false })
    const current = () => JSON.stringify([owner(), state.enabled, choices()])
    const before = current()
    const sent = choices()
    const reply = await send('register', subscription, choiceFields())
    settings.set(KEY, { ...subscription, isConfirmed: true, choices: sent })
    // Don't overwrite what the member has changed meanwhile, nor the choices of another member.
    if (!isRecord(reply.preferences) || current() !== before) return
    takeOver(reply.preferences)
    settings.set(KEY, { ...subscribed(), choices: choices() })
  }

  async function cancel(): Promise<void> {
    if (state.token && !state.isRefused) await release()
    const subscription = subscribed()
    if (!subscription) return
    await send('cancel', subscription)
    settings.remove(KEY)
    analytics.trackEvent('notification_unsubscribe', { message_source: subscription.source })
  }

  /** Stops messages on the phone itself, in case the server can't be told. */
  async function release(): Promise<void> {
    try {
      await bridge().push?.unregister()
    } catch (reason) {
      return log.warn('[PUSH] ERROR:', reason)
    }
    state.status = 'inactive'
    state.token = undefined
    broadcast('event:notify')
  }

  async function send(
    action: 'register' | 'cancel',
    { token, source, member }: Pick<Subscription, 'token' | 'source' | 'member'>,
    choices?: Params,
  ): Promise<Reply> {
    const { id, sslUrl } = settings
    const game = useGameService().getDetails().id
    try {
      return await exchange({
        action: 'POST',
        url: `${sslUrl}/myaccount/subscribe/`,
        data: { id, game, token, action, source, member: member || null, ...choices },
        // The reply counts even if another member signs in meanwhile.
        isPublic: true,
        mayBeEmpty: true,
        unreachable: 'Submission failed. Check connection status.',
      })
    } catch (reason) {
      if (!isRefused(reason)) throw reason
      log.warn('[PUSH] ERROR:', reason)
      return reason.reply
    }
  }

  /** The member's channels and options as fields of the request. */
  function choiceFields(): Params {
    const fields: Params = {}
    for (const [key, isOn] of Object.entries(channelChoices())) {
      fields[`notify_${keyOf(key)}`] = isOn ? 'Y' : 'N'
    }
    for (const [key, value] of Object.entries(settings.config)) {
      const option = /^notification\.(\w+)$/.exec(key)?.[1]
      if (!option || option === 'enabled' || value === 'default') continue
      fields[`option_${option}`] = value === false || value === 'N' ? 'N' : 'Y'
    }
    return fields
  }

  const choices = () => JSON.stringify(Object.entries(choiceFields()).sort())

  /** Stores the settings that the server has on record. */
  function takeOver({ active, token, sources, options }: Record<string, unknown>): void {
    const wasEnabled = state.enabled
    if (active) state.enabled = active === 'Y'
    settings.set('notification.enabled', state.enabled)
    if (token) {
      state.token = String(token)
      settings.set(KEY, { ...subscribed(), token: state.token })
    }

    for (const [key, value] of entries(options)) {
      settings.set(`notification.${key}`, value ?? 'default')
      ;(state.settings ??= {})[key] = value ?? 'default'
    }
    const channels = entries(sources).map(([key, value]) => [key, value ?? false])
    if (storeChoices(Object.fromEntries(channels))) {
      analytics.trackEvent('notification_subscribe', { message_source: state.service })
    }
    if (state.enabled !== wasEnabled) broadcast('event:notify')
  }

  return { register, settle }
}

const keyOf = (name: unknown): string =>
  String(name ?? '')
    .toLowerCase()
    .replace(/\W/g, '')

/** Each name with true, false, or undefined for another value. */
function entries(value: unknown): [string, boolean | undefined][] {
  return records(value)
    .filter(({ name, active }) => keyOf(name) && active)
    .map(({ name, active }) => [keyOf(name), active === 'Y' ? true : active === 'N' ? false : undefined])
}
