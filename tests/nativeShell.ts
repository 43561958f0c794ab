import { beforeEach } from 'vitest'

type Told = (event: unknown) => void

const listeners = new Map<number, { event: string; told: Told }>()
let registered = 0

/**
 * Plays the native app around the page, for tests of files that use Capacitor's plug-ins. Import this file before
 * them: a plug-in checks only once whether it runs in an app.
 */
export const shell = {
  /** Native functions that a test provides. The keys are names such as "Toast.show". */
  answers: {} as Record<string, (options: never) => unknown>,
  /** Sends an event from the phone to the page, for example "App.pause". */
  async tell(event: string, data: unknown): Promise<void> {
    await settled()
    for (const listener of [...listeners.values()]) if (listener.event === event) listener.told(data)
    await settled()
  },
  listeners,
}

/** Waits a moment, because messages between the page and the phone take some time. */
const settled = () => new Promise((resolve) => setImmediate(resolve))

beforeEach(() => {
  shell.answers = {}
  listeners.clear()
})

const header = (name: string) => ({
  name,
  methods: {
    find: (is: (method: { name: string }) => boolean) =>
      ['addListener', 'removeListener'].some((name) => is({ name }))
        ? { rtype: 'callback' }
        : { rtype: 'promise' },
  },
})

Object.assign(globalThis, {
  androidBridge: {},
  Capacitor: {
    PluginHeaders: [
      'App',
      'CapacitorHttp',
      'Device',
      'FileOpener',
      'Filesystem',
      'Geolocation',
      'InAppBrowser',
      'LiveUpdate',
      'Network',
      'Preferences',
      'PushNotifications',
      'Store',
    ].map(header),
    convertFileSrc: (file: string) => file.replace('file://', '/_capacitor_file_'),
    async nativePromise(plugin: string, method: string, options: never) {
      const answer = shell.answers[`${plugin}.${method}`]
      if (!answer) throw new Error(`${plugin}.${method} was not expected`)
      return answer(options)
    },
    nativeCallback(
      plugin: string,
      method: string,
      options: { eventName: string; callbackId: number },
      told: Told,
    ) {
      if (method === 'removeListener') return void listeners.delete(options.callbackId)
      listeners.set(++registered, { event: `${plugin}.${options.eventName}`, told })
      return registered
    },
  },
})
