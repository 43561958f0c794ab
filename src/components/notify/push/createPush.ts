/*
 * Joins the parts of push messaging around one shared `state`. Registration receives the
 * subscription to pass on the phone's token, and messages receive the alerts for sound and
 * vibration. `enable` is the switch that chooses between them.
 */
import { logger } from '@/app/logger'
import { useSettingsService } from '@/app/settings/SettingsService'
import { createAlerts } from './createAlerts'
import { createMessages } from './createMessages'
import { createRegistration } from './createRegistration'
import { createSubscription } from './createSubscription'
import { isEnabled, type PushState } from './pushState'

const log = logger('PushNotifyService')

/** The parts of push messages that are loaded only on phones that can receive them. */
export function createPush(state: PushState) {
  const settings = useSettingsService()
  const subscription = createSubscription(state)
  const { init } = createRegistration(state, subscription)
  const alerts = createAlerts(state)

  /** Turns push on or off. Returns whether it is on. */
  async function enable(on: boolean): Promise<boolean> {
    // Must be read before `state.enabled` is overwritten. An undecided `undefined` isn't off yet,
    // so `settle` still runs.
    const isAlready = on ? isEnabled(state) && state.status === 'active' : state.enabled === false
    state.enabled = on
    settings.set('notification.enabled', on)
    if (!settings.online || settings.battery === 'critical') log.warn('[PUSH] Not connected.')
    else if (!isAlready) await (on ? switchOn() : subscription.settle()).catch(warn)
    return isEnabled(state)
  }

  const warn = (reason: unknown) => log.warn('[PUSH] The server was not told:', reason)
  // With a token, only the subscription is repeated. Otherwise `init(true)` starts registration
  // without the app's own question.
  const switchOn = () => (state.token ? subscription.register() : init(true))

  return { init, enable, ...subscription, ...alerts, receive: createMessages(state, alerts) }
}
