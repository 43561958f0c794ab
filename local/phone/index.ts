import {
  type Bridge,
  type ConnectionType,
  type Insets,
  installBridge,
  type Position,
  type PressedAction,
  type PushMessage,
  type QuickAction,
  type ScannedCard,
} from '@/bridge'
import { signal } from '@/bridge/signal'
import { createImages } from './images'
import { kinds, type PhoneKind } from './kinds'
import { createUpdates, newPages, type PageState } from './pages'
import { createPush, newPush, type PushState } from './push'
import { createStore, newStore, type StoreState } from './store'
import { createTrouble } from './trouble'
import { createWindows } from './windows'

export type { PhoneKind }
export type { PhoneWindow } from './windows'

/** The state of the scripted phone. It stays the same when the app is closed and opened again. */
export interface PhoneState {
  storage: Record<string, unknown>
  secure: Record<string, string>
  connection: ConnectionType
  battery: { level: number | null; plugged: boolean }
  dark: boolean
  /** The member's text size, in px. */
  textSize: number
  insets: Insets
  /** Height of the bar with Android's navigation buttons, in px. */
  navigationBar: number
  phoneType: string
  /** Details of the search ad through which the member installed the app. Null if there was none. */
  attribution: Record<string, unknown> | null
  position: Position
  locationPermission: 'granted' | 'denied' | 'undecided'
  /** The payment card that the phone's camera sees. */
  card: ScannedCard
  /** The entry in the menu of the app's icon that started the app. Null if the app was started normally. */
  launchedBy: PressedAction | null
  /** The push message that the member tapped to open the app. Null if they opened it normally. */
  openedBy: PushMessage | null
  push: PushState
  pages: PageState
  /** What the phone's store sells and has sold. */
  store: StoreState
}

type Parts = Pick<PhoneState, 'push' | 'pages' | 'store'>

interface Toast {
  text: string
  long: boolean
  position: string
}

/** Replaces the phone with a scripted one. Tests control it through the returned object, see README.md. */
export function installPhone(
  kind: PhoneKind,
  given: Partial<Omit<PhoneState, keyof Parts>> & { [part in keyof Parts]?: Partial<Parts[part]> } = {},
) {
  const model = kinds[kind]
  const android = model.platform.name === 'android'
  const state: PhoneState = {
    storage: {},
    secure: {},
    connection: 'wifi',
    battery: { level: 80, plugged: false },
    dark: matchMedia('(prefers-color-scheme: dark)').matches,
    textSize: android ? 16 : 17,
    insets: model.insets,
    navigationBar: model.navigationBar,
    phoneType: model.phoneType,
    attribution: null,
    position: { latitude: 40.4406, longitude: -79.9959, accuracy: 20 },
    locationPermission: 'undecided',
    card: { number: '4111111111111111', month: 5, year: 2039 },
    launchedBy: null,
    openedBy: null,
    ...given,
    push: { ...newPush(), ...given.push },
    pages: { ...newPages(), ...given.pages },
    store: { ...newStore(), ...given.store },
  }

  const { answer, ...trouble } = createTrouble()
  const { windows, outside, cookies, inAppBrowser, systemBrowser } = createWindows(answer)
  const { billing, store } = createStore(kind, state.store, answer, () => state.connection === 'none')
  const { push, controls } = createPush(android, state.push, state, answer)
  const { updates, publish } = createUpdates(state.pages, answer)
  const [paused, resumed, online, offline] = [signal(), signal(), signal(), signal()]
  const [keyboardShown, keyboardHidden] = [signal(), signal()]
  const battery = signal<[PhoneState['battery']]>()
  const network = signal<[ConnectionType]>()
  const address = signal<[string]>()
  const insets = signal<[Insets]>()
  const dark = signal<[boolean]>()
  const pressed = signal<[PressedAction]>()

  /** What the app has done on the phone, for tests to read. */
  const shown = {
    splash: true,
    awake: false,
    exited: false,
    statusBar: { content: 'dark', color: '', overlay: false },
    navigationBar: { color: '', light: false },
    keyboard: { accessoryBar: true, moving: false },
    forcedDark: undefined as boolean | undefined,
    toasts: [] as Toast[],
    quickActions: [] as QuickAction[],
    badge: 0,
    /** Names of the sound files that the app has played. The last one may still be playing. */
    sounds: [] as string[],
    vibrations: [] as (number | number[])[],
    /** How often the app has asked for a rating. */
    ratings: 0,
    /** Addresses of the documents that the app has opened in other apps. */
    documents: [] as string[],
    windows,
    /** Addresses that the app has opened in the phone's browser or in other apps. */
    outside,
    /** Web sites that may have stored cookies in the app's own windows. */
    cookies,
  }

  let endSound = () => {}

  const bridge: Bridge = {
    platform: {
      ...model.platform,
      native: true,
      virtual: false,
      debugBuild: false,
      deviceName: `Rowan's ${model.platform.model}`,
      bridgeVersion: 'scripted',
    },
    installation: () =>
      answer('installation', () => ({
        name: 'QOR Golf',
        package: 'com.qorvanta.golf.razevivez',
        version: '23.08.23',
        code: '230823',
      })),
    signals: {
      ready: Promise.resolve(),
      onPause: paused.on,
      onResume: resumed.on,
      onOnline: online.on,
      onOffline: offline.on,
      onBattery(listener) {
        listener(state.battery)
        return battery.on(listener)
      },
      onOpenAddress: address.on,
    },
    storage: {
      get: (key) => answer('storage.get', () => structuredClone(state.storage[key] ?? null)),
      set: (key, value) =>
        answer('storage.set', () => void (state.storage[key] = JSON.parse(JSON.stringify(value)))),
    },
    secure: {
      get: (key) => answer('secure.get', () => state.secure[key] ?? null),
      set: (key, value) => answer('secure.set', () => void (state.secure[key] = value)),
      remove: (key) => answer('secure.remove', () => void delete state.secure[key]),
    },
    network: { type: () => state.connection, onChange: network.on },
    statusBar: {
      setStyle: (content) => void (shown.statusBar.content = content),
      setColor(color) {
        if (!shown.statusBar.overlay) shown.statusBar.color = color
      },
      setOverlay: (overlay) => void Object.assign(shown.statusBar, { overlay, color: '#00000000' }),
    },
    navigationBar: android
      ? {
          setColor: (color, light) => void (shown.navigationBar = { color, light }),
          height: () => answer('navigationBar.height', () => state.navigationBar),
        }
      : undefined,
    keyboard: {
      hideAccessoryBar: () => void (shown.keyboard.accessoryBar = false),
      moving: () => shown.keyboard.moving,
      onShown: keyboardShown.on,
      onHidden: keyboardHidden.on,
    },
    splash: {
      show: () => void (shown.splash = true),
      hide: () => void (shown.splash = false),
    },
    images: createImages(answer),
    // Amazon's devices show no menu when the member holds an app's icon.
    quickActions:
      kind === 'amazon'
        ? undefined
        : {
            kind: android ? 'android' : 'ios',
            set: (actions) => answer('quickActions.set', () => void (shown.quickActions = actions)),
            onPress(listener) {
              const stop = pressed.on(listener)
              const press = state.launchedBy
              state.launchedBy = null
              if (press) setTimeout(() => listener(press))
              return stop
            },
          },
    updates,
    // Amazon's devices lack Google's push service.
    push: kind === 'amazon' ? undefined : push,
    badge: { set: (count) => answer('badge.set', () => void (shown.badge = count)) },
    sounds: {
      play(file) {
        shown.sounds.push(file)
        const ended = new Promise<'stopped'>((resolve) => (endSound = () => resolve('stopped')))
        return { stop: endSound, ended }
      },
    },
    vibration: { vibrate: (pattern) => void shown.vibrations.push(pattern) },
    rating: android ? undefined : { ask: () => answer('rating.ask', () => void shown.ratings++) },
    documents: android
      ? {
          canOpen: () => answer('documents.canOpen', () => true),
          open: (file) => answer('documents.open', () => void shown.documents.push(file)),
        }
      : undefined,
    inAppBrowser,
    systemBrowser,
    position: {
      available: () => answer('position.available', () => true),
      permission: () => answer('position.permission', () => state.locationPermission),
      askPermission: () =>
        answer('position.askPermission', () => {
          if (state.locationPermission === 'undecided') state.locationPermission = 'granted'
          return state.locationPermission
        }),
      read: () => answer('position.read', () => state.position),
    },
    attribution: android ? undefined : { read: () => answer('attribution.read', () => state.attribution) },
    telephony: { phoneType: () => answer('telephony.phoneType', () => state.phoneType) },
    toast: {
      show: (text, options) => answer('toast.show', () => void shown.toasts.push({ text, ...options })),
      hide: () => {},
    },
    keepAwake: {
      on: () => void (shown.awake = true),
      off: () => void (shown.awake = false),
    },
    billing,
    exit: android ? () => void (shown.exited = true) : undefined,
  }

  /** Facilities that the app could use, but that real phones don't have so far. */
  const extras: Pick<Bridge, 'safeArea' | 'theme' | 'cardScanner'> = {
    safeArea: { get: () => answer('safeArea.get', () => state.insets), onChange: insets.on },
    theme: {
      isDark: () => answer('theme.isDark', () => state.dark),
      onChange: dark.on,
      force: (wanted) => answer('theme.force', () => void (shown.forcedDark = wanted)),
    },
    cardScanner: {
      canScan: () => answer('cardScanner.canScan', () => true),
      scan: () => answer('cardScanner.scan', () => state.card),
    },
  }

  const phone = {
    kind,
    state,
    shown,
    /** All facilities of the phone. Delete one to play a phone that lacks it. */
    bridge,
    /** Adds a facility that real phones lack. */
    add: (name: keyof typeof extras) => void Object.assign(bridge, { [name]: extras[name] }),
    ...trouble,
    /** Controls what the phone's store sells, approves and refunds. */
    store,

    pause: () => paused.tell(),
    resume: () => resumed.tell(),
    online: (is: boolean) => phone.network(is ? 'wifi' : 'none'),
    network(type: ConnectionType) {
      const was = state.connection
      state.connection = type
      if (type === 'none') offline.tell()
      else if (was === 'none') online.tell()
      network.tell(type)
    },
    battery(level: number | null, plugged = false) {
      state.battery = { level, plugged }
      battery.tell(state.battery)
    },
    insets(now: Insets) {
      state.insets = now
      insets.tell(now)
    },
    /** Opens or closes the on-screen keyboard. Real phones report "moving" for a quarter of a second first. */
    keyboard(now: 'moving' | 'open' | 'closed') {
      shown.keyboard.moving = now === 'moving'
      if (now === 'open') keyboardShown.tell()
      if (now === 'closed') keyboardHidden.tell()
    },
    dark(is: boolean) {
      state.dark = is
      dark.tell(is)
    },
    /** The member chooses another text size in the phone's settings. */
    textSize(px: number) {
      state.textSize = px
      document.documentElement.style.fontSize = `${px}px`
    },
    /** The member presses the back button of an Android phone. */
    back: () => void document.dispatchEvent(new Event('backbutton')),
    /**
     * The member taps an entry in the menu of the app's icon. `action` is its title, or the entry as the system
     * reports it.
     */
    press(action: string | PressedAction) {
      const found =
        typeof action === 'string' ? shown.quickActions.find(({ title }) => title === action) : action
      if (!found) throw new Error(`No quick action "${action}"`)
      pressed.tell(found)
    },
    ...controls,
    publish,
    soundEnds: () => endSound(),
    /** Another app opens an address of this app, such as a link to one of its screens. */
    open: (url: string) => address.tell(url),
  }

  // Ionic and `installSource` find out from the user agent on which phone they run.
  Object.defineProperty(navigator, 'userAgent', { value: model.userAgent, configurable: true })
  installBridge(bridge)
  phone.textSize(state.textSize)
  window.phone = phone
  return phone
}

export type Phone = ReturnType<typeof installPhone>

declare global {
  interface Window {
    /** The scripted phone, in development and tests. */
    phone?: Phone
  }
}
