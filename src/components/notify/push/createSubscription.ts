import { broadcast } from '@/app/events'
import type { Params } from '@/app/HttpService'
import { logger } from '@/app/logger'
import { isRecord, list } from '@/app/readers'
import { exchange, ServiceError, type Reply } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { bridge } from '@/bridge'
import { useGameService } from '@/components/game/GameService'
import { useLoginService } from '@/components/login/LoginService'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { channelChoices, keepChoices } from './channelChoices'
import type { PushState } from './pushState'

const log = logger('PushNotifyService')

/** What the game's server knows of this phone. It outlives the run: what it doesn't know yet is still to be told. */
interface Subscription {
  token: string
  source: string
  member: string
  /** Its reply has come. Until then anything can have happened. */
  isConfirmed: boolean
}

const KEY = 'subscription'

/** Tells the game's server where to send a member's messages, and takes over what it has on record. */
export function createSubscription(state: PushState) {
  const settings = useSettingsService()
  const login = useLoginService()
  const analytics = useAnalyticsService()
  const known = () => settings.get<Subscription>(KEY)
  const owner = () => String(login.getMember()?.id ?? '')
  const isUnwanted = () =>
    state.isRefused || (state.enabled ?? settings.get('notification.enabled')) === false

  let last: Promise<unknown> = Promise.resolve()

  /** One request after the other: the last word has to arrive last, or another member's messages come. */
  function inTurn(step: () => Promise<void>): Promise<void> {
    const turn = last.then(step)
    last = turn.catch(() => {})
    return turn
  }

  /** Sends token and choices. */
  async function register(): Promise<boolean> {
    if (!state.status) throw new Error('Service not initialized.')
    const { token } = state
    if (!token) throw new Error('No registration token provided.')
    if (!settings.online) {
      // Sent with the connection.
      settings.set(KEY, { ...known(), token, isConfirmed: false })
      throw new Error('Not connected.')
    }
    await inTurn(() => subscribe(token))
    return state.status === 'active'
  }

  /** Sends what the server doesn't know yet: that push is off, or whose phone this is now. */
  const settle = (): Promise<void> =>
    inTurn(async () => {
      if (!settings.online || settings.battery === 'critical') return
      if (isUnwanted()) return cancel()
      const subscription = known()
      // The sign-in of an earlier run may still be on its way.
      const isOpen = !login.isLoggedIn() && !!settings.get('authid')
      if (!subscription || isOpen) return
      if (!subscription.isConfirmed || subscription.member !== owner()) await subscribe(subscription.token)
    })

  async function subscribe(token: string): Promise<void> {
    const source = state.service || known()?.source || ''
    const member = owner()
    const subscription = { token, source, member }
    settings.set(KEY, { ...subscription, isConfirmed: false })
    const wished = () => JSON.stringify([owner(), state.enabled, wishes()])
    const before = wished()
    const reply = await send('register', subscription, wishes())
    settings.set(KEY, { ...subscription, isConfirmed: true })
    // A switch moved meanwhile stays as it is, and so do the choices of another member.
    if (isRecord(reply.preferences) && wished() === before) takeOver(reply.preferences)
  }

  async function cancel(): Promise<void> {
    if (state.token && !state.isRefused) await release()
    const subscription = known()
    if (!subscription) return
    await send('cancel', subscription)
    settings.remove(KEY)
    analytics.trackEvent('notification_unsubscribe', { message_source: subscription.source })
  }

  /** No message comes from now on, whatever the server answers. */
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
    { token, source, member }: Omit<Subscription, 'isConfirmed'>,
    choices?: Params,
  ): Promise<Reply> {
    const { id, sslUrl } = settings
    const game = useGameService().getDetails().id
    try {
      return await exchange({
        action: 'POST',
        url: `${sslUrl}/myaccount/subscribe/`,
        data: { id, game, token, action, source, member: member || null, ...choices },
        // It concerns the phone, whoever signs in meanwhile.
        open: true,
        missing: false,
        unreachable: 'Submission failed. Check connection status.',
      })
    } catch (reason) {
      if (!(reason instanceof ServiceError && reason.refused)) throw reason
      log.warn('[PUSH] ERROR:', reason)
      return reason.reply
    }
  }

  /** Channels, and the options that differ from the phone's own. */
  function wishes(): Params {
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

  /** The server's record counts from now on. */
  function takeOver({ active, token, sources, options }: Record<string, unknown>): void {
    const wasEnabled = state.enabled
    if (active) state.enabled = active === 'Y'
    settings.set('notification.enabled', state.enabled)
    if (token) {
      state.token = String(token)
      settings.set(KEY, { ...known(), token: state.token })
    }

    for (const [key, value] of entries(options)) {
      settings.set(`notification.${key}`, value ?? 'default')
      ;(state.settings ??= {})[key] = value ?? 'default'
    }
    const channels = entries(sources).map(([key, value]) => [key, value ?? false])
    if (keepChoices(Object.fromEntries(channels))) {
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

/** Names with yes or no, or neither. */
function entries(value: unknown): [string, boolean | undefined][] {
  return list(value)
    .filter(isRecord)
    .filter(({ name, active }) => keyOf(name) && active)
    .map(({ name, active }) => [keyOf(name), active === 'Y' ? true : active === 'N' ? false : undefined])
}
