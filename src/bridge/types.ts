/**
 * What the app can do with the phone. A facility that the phone lacks is `undefined`. An operation rejects only when
 * something goes wrong.
 */
export interface Bridge {
  platform: PlatformFacts
  /** Facts about the installed app. */
  installation?: () => Promise<InstallationFacts>
  signals: Signals
  /** Stores values outside the web view, whose own storage the system may clear. */
  storage?: NativeStorage
  /** The phone's key store, for the member's token. */
  secure?: SecureStorage
  network?: NetworkFacility
  /** Sends requests outside the web view, which can't set or read all headers. */
  http?: HttpFacility
  /** The web view's cookies. */
  cookies?: CookieFacility
  statusBar?: StatusBarFacility
  navigationBar?: NavigationBarFacility
  safeArea?: SafeAreaFacility
  keyboard?: KeyboardFacility
  splash?: SplashFacility
  images?: ImageCacheFacility
  theme?: ThemeFacility
  quickActions?: QuickActionFacility
  updates?: UpdateFacility
  push?: PushFacility
  badge?: BadgeFacility
  sounds?: SoundFacility
  vibration?: VibrationFacility
  rating?: RatingFacility
  inAppBrowser?: InAppBrowserFacility
  systemBrowser?: SystemBrowserFacility
  position?: PositionFacility
  telephony?: TelephonyFacility
  toast?: ToastFacility
  documents?: DocumentFacility
  transitions?: TransitionFacility
  keepAwake?: KeepAwakeFacility
  /** Purchases inside the app, through the store that it came from. */
  billing?: Billing
  cardScanner?: CardScannerFacility
  /** iPhone only. */
  attribution?: AttributionFacility
  /** Native analytics libraries. They replace the analytics script in the page. */
  tracker?: TrackerFacility
  eventTracker?: EventTrackerFacility
  /** Leaves the app, on Android. */
  exit?: () => void
}

/** Removes the listener. */
export type Stop = () => void

export interface PlatformFacts {
  /** "ios", "android", "windows" or "web". */
  name: string
  /** True in the installed app, false in a browser. */
  native: boolean
  version: string
  model: string
  manufacturer: string
  virtual: boolean
  /** Package name of the store that installed the app. Empty if unknown. */
  installer: string
  debugBuild: boolean
  /** The device's name in its settings. */
  deviceName: string
  /** Version of the library that connects page and phone. */
  bridgeVersion: string
}

export interface InstallationFacts {
  name: string
  package: string
  version: string
  /** The build number, which rises with each release. */
  code: string
}

/** Events of the device. */
export interface Signals {
  /** Resolves when the phone's facilities can be used. */
  ready: Promise<void>
  onPause(listener: () => void): Stop
  onResume(listener: () => void): Stop
  onOnline(listener: () => void): Stop
  onOffline(listener: () => void): Stop
  onBattery(listener: (battery: { level: number | null; plugged: boolean }) => void): Stop
  /** Another app, or a notification, opens an address in this app. */
  onOpenAddress(listener: (address: string) => void): Stop
}

export interface NativeStorage {
  get(key: string): Promise<unknown>
  set(key: string, value: unknown): Promise<void>
}

export interface SecureStorage {
  get(key: string): Promise<string | null>
  set(key: string, value: string): Promise<void>
  remove(key: string): Promise<void>
}

export type ConnectionType = 'wifi' | 'ethernet' | '2g' | '3g' | '4g' | 'cellular' | 'unknown' | 'none'

export interface NetworkFacility {
  type(): ConnectionType | null
  onChange(listener: (type: ConnectionType) => void): Stop
}

export interface HttpFacility {
  /** `cookies`: the Set-Cookie headers of the reply. */
  get(
    address: string,
    headers: Record<string, string>,
  ): Promise<{ status: number; body: string; cookies: string[] }>
}

export interface CookieFacility {
  /** `value` may include attributes, such as "; Secure". The cookie survives a restart. */
  set(site: string, name: string, value: string): Promise<void>
}

export interface StatusBarFacility {
  /** The color of clock, battery and other signs. */
  setStyle(content: 'light' | 'dark'): void
  setColor(color: string): void
  /** Extends the page behind the bar. The bar is then transparent, whatever color is set. */
  setOverlay(overlay: boolean): void
}

export interface NavigationBarFacility {
  /** `light`: the bar is light and needs dark buttons. */
  setColor(color: string, light: boolean): void
  height?(): Promise<number>
}

export interface Insets {
  top?: number | string
  right?: number | string
  bottom?: number | string
  left?: number | string
  /** "app" if the page covers the whole screen. */
  mode?: string
}

export interface SafeAreaFacility {
  get(): Promise<Insets>
  onChange(listener: (insets: Insets) => void): Stop
}

export interface KeyboardFacility {
  hideAccessoryBar(): void
  resizeInFullScreen?(): void
  /** True while the keyboard slides in or out. */
  moving(): boolean
  onShown(listener: () => void): Stop
  onHidden(listener: () => void): Stop
}

export interface SplashFacility {
  show(): void
  hide(): void
}

export interface ImageCacheFacility {
  start(options: { quotaBytes: number }): Promise<void>
  isCached(address: string): Promise<boolean>
  /** Returns an address at which the page can load the image. */
  read(address: string): Promise<string>
  store(address: string): Promise<void>
  size(): number
  clear(): Promise<void>
  /** Files are in the app's private folder, which the system never clears. */
  privateFolder: boolean
}

export interface ThemeFacility {
  isDark(): Promise<boolean>
  onChange(listener: (dark: boolean) => void): Stop
  /** Sets the look of the system's own parts, such as dialogs and the keyboard. */
  force(dark: boolean): Promise<void>
}

/** An entry in the menu of the app's icon on the home screen. */
export interface QuickAction {
  /** The name of an action, or the id of a team. */
  type: string
  title: string
  /** A second line. Only iPhones show it. */
  subtitle?: string
  icon: 'Login' | 'Roster' | 'Trade' | 'Scores' | 'Standings' | 'Logout' | 'Add'
}

export type PressedAction = Pick<QuickAction, 'type'>

export interface QuickActionFacility {
  kind: 'ios' | 'android'
  set(actions: QuickAction[]): Promise<void>
  /** The first listener also gets the entry that launched the app. */
  onPress(listener: (action: PressedAction) => void): Stop
}

/** Downloads new page content and restarts the app with it. */
export interface UpdateFacility {
  /** Reports that the first screen has appeared. Otherwise the phone returns to the original content after ten seconds. */
  ready(): Promise<void>
  start(id: string, host: string): Promise<void>
  /** Resolves with "true" if the channel has newer content. */
  check(id: string, channel: string): Promise<string>
  /** Resolves with "true" when the new content is downloaded. */
  download(id: string, progress: (percent: number) => void): Promise<string>
  /** Resolves with "done", or with "false" if the content was refused. */
  extract(id: string, progress: (percent: number) => void): Promise<string>
  /** Versions of the newest downloaded content (empty if there is none) and of the installed app. */
  info(id: string): Promise<{ deploy_uuid: string; binary_version: string }>
  /** Restarts the app with the newest downloaded content. Rejects if there is none. */
  redirect(id: string): Promise<void>
}

/** The member's answer when the system asked for a permission. */
export type Decision = 'granted' | 'denied' | 'undecided'

/** Push messages, which arrive even when the app is closed. */
export interface PushFacility {
  permission(): Promise<Decision>
  /** Shows the system's question, unless the member has refused it for good. */
  askPermission(): Promise<Decision>
  /** Requests the phone's token. The phone answers through `onToken` or `onFailure`, or not at all. */
  register(): Promise<void>
  unregister(): Promise<void>
  /** Also called when the token changes, and sometimes twice with the same one. */
  onToken(listener: (token: string) => void): Stop
  onFailure(listener: (reason: string) => void): Stop
  /** The first listener also gets the message that opened the app. */
  onMessage(listener: (message: PushMessage) => void): Stop
  /** On Android the member can silence each channel of messages. */
  channels?: {
    list(): Promise<PushChannel[]>
    create(channel: PushChannel): Promise<void>
    remove(id: string): Promise<void>
  }
}

/** A message from the game's server. Any field may be missing. */
export interface PushMessage {
  /** The text. Some systems move it to `body`. */
  message?: string
  body?: string
  title?: string
  picture?: string
  image?: string
  /** "default", or a file of the app. False: no sound. */
  sound?: string | false
  /** In ms. A list has vibrations and pauses in turn. */
  vibrate?: boolean | number | number[]
  /** True if it arrived while the app was in front, false if the member opened it. */
  foreground?: boolean
  /** The screen or web address that the message opens. */
  action?: string
  android_channel_id?: string
  notId?: string | number
  /** Some senders put these fields here instead of beside `message`. */
  additionalData?: Pick<PushMessage, 'foreground' | 'action' | 'picture' | 'notId'> & {
    custom?: Pick<PushMessage, 'action' | 'picture'>
  }
}

export interface PushChannel {
  id: string
  name: string
  description?: string
  /** 0 (messages are hidden) to 5. */
  importance?: number
  /** "default", or a file of the app. False: the member has silenced the channel. */
  sound?: string | false
  vibration?: boolean
}

/** The number on the app's icon. */
export interface BadgeFacility {
  set(count: number): Promise<void>
}

export interface SoundFacility {
  /** Plays a file of the app. */
  play(file: string): { stop(): void; ended: Promise<'stopped' | 'missing'> }
}

export interface VibrationFacility {
  /** In ms. A list has vibrations and pauses in turn; iPhones vibrate once for their total length. */
  vibrate(pattern: number | number[]): void
}

/** Asks the system to show its own question for a rating. It decides whether to, and doesn't report it. */
export interface RatingFacility {
  ask(): Promise<void>
}

export interface InAppWindow {
  show(): void
  close(): void
  onLoadStart(listener: (address: string) => void): Stop
  onLoadStop(listener: (address: string) => void): Stop
  onLoadError(listener: (reason: { address: string; code?: number; message?: string }) => void): Stop
  onExit(listener: () => void): Stop
}

export interface InAppBrowserFacility {
  /**
   * Opens the address in a window. With `form` its fields are sent as a POST request. Returns null if the browser blocks
   * the window, as it does without a tap.
   */
  open(address: string, options: string, form?: Record<string, string>): InAppWindow | null
  /** Signs the member out of all web sites that they have visited in these windows. */
  clearCookies?(): Promise<void>
}

export interface SystemBrowserFacility {
  /** Opens the system's browser view on top of the app. Rejects if the phone can't show it. */
  openView?(address: string, on: { opened?(): void; loaded?(): void; closed?(): void }): Promise<void>
  closeView?(): void
  /** Opens the address in another app, such as the browser, mail, telephone or store. */
  openOutside(address: string): boolean
}

export interface Position {
  latitude: number
  longitude: number
  accuracy: number
  [field: string]: unknown
}

export interface PositionFacility {
  available(): Promise<boolean>
  permission(): Promise<Decision>
  askPermission(): Promise<Decision>
  read(options: { timeout: number; maximumAge: number }): Promise<Position>
}

export interface TelephonyFacility {
  /** "NONE" if the device can't make calls. */
  phoneType(): Promise<string>
}

export interface ToastFacility {
  /** Resolves when the toast has disappeared. */
  show(text: string, options: { long: boolean; position: 'top' | 'center' | 'bottom' }): Promise<void>
  hide(): void
}

/** Shows documents in other apps. */
export interface DocumentFacility {
  canOpen(address: string): Promise<boolean>
  /** Downloads the document and shows it. An error message ends in ": #<status> <CODE>". */
  open(address: string): Promise<void>
}

/** Plays the system's own animations between two screens. */
export interface TransitionFacility {
  play(
    kind: 'slide' | 'flip' | 'fade' | 'drawer' | 'curl',
    options: { direction?: string; origin?: string; action?: 'open' },
  ): Promise<string>
}

export interface KeepAwakeFacility {
  on(): void
  off(): void
}

/**
 * Sells products in the phone's store that can be bought again and again. After a purchase the app reports it to the
 * game's server and then finishes it; only then can the member buy the same product again.
 */
export interface Billing {
  store: 'Google' | 'iOS' | 'Amazon'
  /** How many of one product a purchase can hold. */
  maxQuantity: number
  /**
   * Resolves with the products that the store sells, or with `undefined` if the phone has no billing. Rejects if the
   * store can't list them now; call it again later. `delivered` gets purchases that no `buy` has returned: approved
   * later, left from an earlier launch, or refunded. It may get the same purchase several times: compare `charge`.
   */
  start(products: string[], delivered: (purchase: StorePurchase) => void): Promise<StoreProduct[] | undefined>
  /**
   * Resolves when the member has paid or closed the store's window, or when the purchase has failed. Call `start`
   * first, and run only one purchase at a time.
   */
  buy(product: string, quantity?: number, member?: string): Promise<Bought>
  /**
   * Returns the purchases that are paid but not finished. Rejects if the store doesn't answer; earlier results then
   * still hold.
   */
  unfinished(): Promise<StorePurchase[]>
  /** Tells the store that the member has received the purchase. Rejects if the store didn't record that. */
  finish(purchase: StorePurchase): Promise<void>
  /**
   * True if the store only simulates payments, for tests. `undefined` before the start, or if the store doesn't tell.
   */
  sandbox?(): boolean | undefined
}

export interface StoreProduct {
  /** The product's id in the store, as passed to `start`. */
  id: string
  title: string
  price: number
  /** For example "USD"; empty if the store doesn't tell. */
  currency: string
  /** The price as the store writes it: "$24.99". */
  priceText: string
}

export interface StorePurchase {
  /** The product's id in the store. */
  product: string
  /** The store's id of the payment. Each purchase has its own. */
  charge: string
  /** The game's server uses this text to check with the store that the purchase is real. */
  receipt: string
  /** How many pieces the store sold. May be fewer than requested. */
  quantity: number
  /** The store has refunded the purchase. */
  canceled: boolean
  /** The id of the member who bought it, if the store keeps it. */
  member?: string
}

export type Bought =
  | { outcome: 'bought'; purchase: StorePurchase }
  /**
   * "waiting": somebody else, such as a parent, has to approve the purchase; `delivered` gets it afterwards. "owned":
   * an earlier purchase of this product isn't finished, see `unfinished`. `reason` is the store's own text.
   */
  | { outcome: 'waiting' | 'canceled' | 'owned' | 'unavailable' | 'failed'; reason?: string }

/** Reads a payment card with the camera. */
export interface CardScannerFacility {
  canScan(): Promise<boolean>
  /** Rejects if the member cancels. */
  scan(): Promise<ScannedCard>
}

export interface ScannedCard {
  name?: string
  number?: string
  month?: number
  year?: number
  code?: string
}

/** Finds out which search ad in the store led to this installation. */
export interface AttributionFacility {
  /** Resolves with details by name ("iad-campaign-id"), or null without an ad. Rejects with a `code`. */
  read(): Promise<unknown>
}

export interface TrackerFacility {
  start(propertyId: string): Promise<void>
  setUserId(id: string): void
  setAppVersion(version: string): void
  /** Turns on the library's reports of uncaught errors. */
  reportExceptions(on: boolean): void
  trackView(addressOrName: string): void
  trackEvent(category: string, name: string, label?: string, value?: number): void
  trackException(message: string, fatal: boolean): void
  addTransaction(order: { id: string; affiliation: string; total: number; currency: string }): void
  addItem(item: {
    order: string
    sku: string
    name?: string
    category?: string
    price: number
    quantity: number
    currency: string
  }): void
}

export interface EventTrackerFacility {
  enable(): Promise<void>
  setUserId(id: string): void
  setScreen(name: string): void
  logEvent(name: string, fields: Record<string, unknown>): void
}
