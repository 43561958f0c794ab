import { PushNotifications, type Channel, type PushNotificationSchema } from '@capacitor/push-notifications'
import type { PushChannel, PushFacility, PushMessage } from '@/bridge/types'
import { decision } from './permission'
import { subscription } from './subscription'

export function pushFacility(android: boolean): PushFacility {
  return {
    permission: async () => decision((await PushNotifications.checkPermissions()).receive),
    askPermission: async () => decision((await PushNotifications.requestPermissions()).receive),
    register: () => PushNotifications.register(),
    unregister: () => PushNotifications.unregister(),
    onToken: (listener) =>
      subscription(PushNotifications.addListener('registration', ({ value }) => listener(value))),
    onFailure: (listener) =>
      subscription(PushNotifications.addListener('registrationError', ({ error }) => listener(error))),
    onMessage(listener) {
      const stops = [
        PushNotifications.addListener('pushNotificationReceived', (message) =>
          listener({ ...read(message), foreground: true }),
        ),
        PushNotifications.addListener('pushNotificationActionPerformed', ({ actionId, notification }) => {
          if (actionId !== 'dismiss') listener({ ...read(notification), foreground: false })
        }),
      ].map(subscription)
      return () => stops.forEach((stop) => stop())
    },
    channels: android ? channels : undefined,
  }
}

/** `data` has the fields that the game's server has sent, on Android all as text. */
function read({ id, title, body, data }: PushNotificationSchema): PushMessage {
  const { aps: _, ...sent } = (data ?? {}) as Record<string, unknown>
  for (const name of ['sound', 'vibrate', 'additionalData']) if (name in sent) sent[name] = parsed(sent[name])
  return { notId: id, ...(title && { title }), ...(body && { body }), ...sent }
}

function parsed(value: unknown): unknown {
  try {
    return JSON.parse(String(value))
  } catch {
    return value
  }
}

const channels: NonNullable<PushFacility['channels']> = {
  list: async () =>
    (await PushNotifications.listChannels()).channels.map((channel) => ({
      ...channel,
      sound: soundOf(channel),
    })),
  async create({ sound, vibration = true, ...channel }) {
    const file = sound && sound !== 'default' ? { sound } : {}
    await PushNotifications.createChannel({ ...channel, ...file, vibration } as Channel)
  },
  remove: (id) => PushNotifications.deleteChannel({ id }),
}

/** Android reports a sound by its address: one of the system's, or a file of the app. */
const soundOf = ({ sound }: Channel): PushChannel['sound'] =>
  sound ? (/\/raw\/(.+)$/.exec(String(sound))?.[1] ?? 'default') : false
