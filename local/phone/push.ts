import type { Decision, PushChannel, PushFacility, PushMessage } from '@/bridge'
import { signal } from '@/bridge/signal'
import type { Answer } from './trouble'

export interface PushState {
  permission: Decision
  /** True if the member will allow notifications when the system asks. */
  willAllow: boolean
  /** How often the member has refused notifications. After the second time, Android stops asking. */
  refusals: number
  token: string
  /** True if the phone receives push messages. */
  registered: boolean
  channels: PushChannel[]
}

export const newPush = (): PushState => ({
  permission: 'undecided',
  willAllow: true,
  refusals: 0,
  token: 'T1',
  registered: false,
  channels: [],
})

interface Launch {
  /** The push message that the member tapped to open the app. Null if they opened it normally. */
  openedBy: PushMessage | null
}

export function createPush(android: boolean, state: PushState, launch: Launch, answer: Answer) {
  const [registered, failed, arrived] = [signal<[string]>(), signal<[string]>(), signal<[PushMessage]>()]

  const push: PushFacility = {
    permission: () => answer('push.permission', () => state.permission),
    askPermission: () =>
      answer('push.askPermission', () => {
        if (state.permission !== 'undecided') return state.permission
        if (!state.willAllow) state.refusals++
        const isFinal = !android || state.refusals > 1
        state.permission = state.willAllow ? 'granted' : isFinal ? 'denied' : 'undecided'
        return state.permission
      }),
    register: () =>
      answer('push.register', () => {
        state.registered = true
        setTimeout(() => registered.tell(state.token))
      }),
    unregister: () => answer('push.unregister', () => void (state.registered = false)),
    onToken: registered.on,
    onFailure: failed.on,
    onMessage(listener) {
      const stop = arrived.on(listener)
      const message = launch.openedBy
      launch.openedBy = null
      if (message) setTimeout(() => listener({ ...message, foreground: false }))
      return stop
    },
    channels: android
      ? {
          list: () => answer('push.channels.list', () => structuredClone(state.channels)),
          create: (channel) =>
            answer('push.channels.create', () => {
              const made = { sound: 'default' as const, vibration: true, importance: 3, ...channel }
              state.channels = [...state.channels.filter(({ id }) => id !== channel.id), made]
            }),
          remove: (id) =>
            answer('push.channels.remove', () => {
              state.channels = state.channels.filter((channel) => channel.id !== id)
            }),
        }
      : undefined,
  }

  const controls = {
    /** Decides whether the member allows notifications when the system asks. */
    allow: (is = true) => void (state.willAllow = is),
    /** Gives the phone a new push token, which it reports to the app. */
    token(now: string) {
      state.token = now
      if (state.registered) registered.tell(now)
    },
    pushFailed: (reason: string) => failed.tell(reason),
    /**
     * Delivers a push message while the app is open. With `opened`, the member taps it. Without `message`, delivers
     * all messages that the stand-in service keeps for this phone.
     */
    async push(message?: PushMessage, { opened = false } = {}): Promise<void> {
      if (!state.registered) return
      const messages = message ? [message] : await waiting(state.token)
      for (const one of messages) arrived.tell({ ...one, foreground: !opened })
    },
  }

  return { push, controls }
}

async function waiting(token: string): Promise<PushMessage[]> {
  const reply = await fetch(`/phone/pushes?to=${encodeURIComponent(token)}`)
  return ((await reply.json()) as { pushes: PushMessage[] }).pushes
}
