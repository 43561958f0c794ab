/**
 * The phone as the app sees it. A facility that the device doesn't have is simply absent; an
 * operation of a facility that is there rejects only when something went wrong.
 */
export interface Bridge {
  platform: PlatformFacts
  /** How the phone lists the installed app. */
  installation?: () => Promise<InstallationFacts>
  signals: Signals
  /** Key-value storage that survives a cleared web view. */
  storage?: NativeStorage
  /** The device's key store: for the member's token. */
  secure?: SecureStorage
  network?: NetworkFacility
  /** Requests past the page, which may neither send nor read every header. */
  http?: HttpFacility
  /** Those that the web view sends along. */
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
  /** The store that the app came from, where it sells inside the app. */
  billing?: Billing
  cardScanner?: CardScannerFacility
  /** iPhone only. */
  attribution?: AttributionFacility
  /** Record usage in place of the page's own library: by category, or as events with named fields. */
  tracker?: TrackerFacility
  eventTracker?: EventTrackerFacility
  /** Leaves the app when the back button finds nowhere to go. */
  exit?: () => void
}

/** Ends what it was returned by: a listener, a subscription. */
export type Stop = () => void

export interface PlatformFacts {
  /** "ios", "android", "windows" or "web". */
  name: string
  /** Runs inside the app's native shell. */
  native: boolean
  version: string
  model: string
  manufacturer: string
  virtual: boolean
  /** Package name of the store that installed the app, '' when unknown. */
  installer: string
  debugBuild: boolean
  /** The name of the device, as its owner or maker has chosen it. */
  deviceName: string
  /** Version of the library between page and phone. */
  bridgeVersion: string
}

export interface InstallationFacts {
  name: string
  package: string
  version: string
  /** A higher number for each release in a store. */
  code: string
}

/** What the device reports by itself. Each returns the end of the subscription. */
export interface Signals {
  /** Resolves once the native side can be called; at once in a browser. */
  ready: Promise<void>
  onPause(listener: () => void): Stop
  onResume(listener: () => void): Stop
  onOnline(listener: () => void): Stop
  onOffline(listener: () => void): Stop
  onBattery(listener: (battery: { level: number | null; plugged: boolean }) => void): Stop
  /** An address that another app or a notification asked this one to open. */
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
  /** `cookies` are those that the reply sets, each with its attributes. */
  get(
    address: string,
    headers: Record<string, string>,
  ): Promise<{ status: number; body: string; cookies: string[] }>
}

export interface CookieFacility {
  /** `value` may have attributes. Lasts over a restart. */
  set(site: string, name: string, value: string): Promise<void>
}

export interface StatusBarFacility {
  /** The colour of the bar's own texts and signs. */
  setStyle(content: 'light' | 'dark'): void
  setColor(color: string): void
  /** Lays the bar over the page. It is transparent then, and no colour changes that. */
  setOverlay(overlay: boolean): void
}

export interface NavigationBarFacility {
  /** `light`: the bar is light, its buttons are dark. */
  setColor(color: string, light: boolean): void
  height?(): Promise<number>
}

export interface Insets {
  top?: number | string
  right?: number | string
  bottom?: number | string
  left?: number | string
  /** "app" marks the full-screen app mode. */
  mode?: string
}

export interface SafeAreaFacility {
  get(): Promise<Insets>
  onChange(listener: (insets: Insets) => void): Stop
}

export interface KeyboardFacility {
  hideAccessoryBar(): void
  resizeInFullScreen?(): void
  /** True while the keyboard is on its way in or out. */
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
  /** The image as an address that the page can show. */
  read(address: string): Promise<string>
  store(address: string): Promise<void>
  size(): number
  clear(): Promise<void>
  /** Keeps its files in the app's private folder, where the system doesn't clear them. */
  privateFolder: boolean
}

export interface ThemeFacility {
  isDark(): Promise<boolean>
  onChange(listener: (dark: boolean) => void): Stop
  /** Tells the native parts (dialogs, keyboard) which look the app has chosen. */
  force(dark: boolean): Promise<void>
}

/** An entry of the menu that the app's icon has on the home screen. */
export interface QuickAction {
  /** What it does, or the id of a team. */
  type: string
  title: string
  /** A second line, on an iPhone. */
  subtitle?: string
  icon: 'Login' | 'Roster' | 'Trade' | 'Scores' | 'Standings' | 'Logout' | 'Add'
}

export type PressedAction = Pick<QuickAction, 'type'>

export interface QuickActionFacility {
  kind: 'ios' | 'android'
  set(actions: QuickAction[]): Promise<void>
  /** The press that launched the app waits for the first listener. */
  onPress(listener: (action: PressedAction) => void): Stop
}

/** New page content, fetched and switched to by the native side. */
export interface UpdateFacility {
  /** The first screen stands. Without this word the phone soon goes back to the page that it came with. */
  ready(): Promise<void>
  start(id: string, host: string): Promise<void>
  /** "true" when the channel has newer content. */
  check(id: string, channel: string): Promise<string>
  /** "true" once it is there. */
  download(id: string, progress: (percent: number) => void): Promise<string>
  /** "done", or "false" for content that must not be used. */
  extract(id: string, progress: (percent: number) => void): Promise<string>
  /** Versions of the newest content that the phone holds ('' for none) and of the installed app. */
  info(id: string): Promise<{ deploy_uuid: string; binary_version: string }>
  /** Begins anew with the newest content; rejects when there is none. */
  redirect(id: string): Promise<void>
}

/** What somebody has answered when the system asked for a permission. */
export type Decision = 'granted' | 'denied' | 'undecided'

/** Messages that reach the phone whether the app runs or not. */
export interface PushFacility {
  permission(): Promise<Decision>
  /** Shows the system's question, if it still has one. */
  askPermission(): Promise<Decision>
  /** Asks for the phone's token. The answer comes to `onToken` or `onFailure`, or never. */
  register(): Promise<void>
  unregister(): Promise<void>
  /** Hears of a changed token, too, and of the same one twice. */
  onToken(listener: (token: string) => void): Stop
  onFailure(listener: (reason: string) => void): Stop
  /** The message that opened the app waits for the first listener. */
  onMessage(listener: (message: PushMessage) => void): Stop
  /** Android sorts messages into channels, which the member can silence one by one. */
  channels?: {
    list(): Promise<PushChannel[]>
    create(channel: PushChannel): Promise<void>
    remove(id: string): Promise<void>
  }
}

/** A message as the game has sent it. Any field may be missing. */
export interface PushMessage {
  /** The text; in `body` where the system has put it there. */
  message?: string
  body?: string
  title?: string
  picture?: string
  image?: string
  /** "default", or a file of the app; false for none. */
  sound?: string | false
  /** Milliseconds, or vibrations and pauses in turn. */
  vibrate?: boolean | number | number[]
  /** It came while the app was in front; else the member opened the app with it. */
  foreground?: boolean
  /** What it opens: a screen, or a web address. */
  action?: string
  android_channel_id?: string
  notId?: string | number
  /** The same facts once more. */
  additionalData?: Pick<PushMessage, 'foreground' | 'action' | 'picture' | 'notId'> & {
    custom?: Pick<PushMessage, 'action' | 'picture'>
  }
}

export interface PushChannel {
  id: string
  name: string
  description?: string
  /** From 0, which hides its messages, to 5. */
  importance?: number
  /** "default", or a file; false where the member has silenced it. */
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
  /** For so many ms, or by a pattern of vibrations and pauses; an iPhone joins those into one. */
  vibrate(pattern: number | number[]): void
}

/** The system's own card for a rating of the app. It comes rarely, and nobody hears whether it came. */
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
   * `form` posts its fields to the address in place of a plain visit. Null when the window was
   * refused: a browser allows one only as the answer to a tap.
   */
  open(address: string, options: string, form?: Record<string, string>): InAppWindow | null
}

export interface SystemBrowserFacility {
  /** The system's browser view on top of the app; rejects when it can't be shown. */
  openView?(address: string, on: { opened?(): void; loaded?(): void; closed?(): void }): Promise<void>
  closeView?(): void
  /** The phone's own browser, mail, dialler or store, outside the app. */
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
  /** "NONE" when the device can't call. */
  phoneType(): Promise<string>
}

export interface ToastFacility {
  /** Resolves when the toast has gone. */
  show(text: string, options: { long: boolean; position: 'top' | 'center' | 'bottom' }): Promise<void>
  hide(): void
}

/** Other apps of the phone that show documents. */
export interface DocumentFacility {
  canOpen(address: string): Promise<boolean>
  /** Fetches and shows it; the message of a failure ends in ": #<status> <CODE>". */
  open(address: string): Promise<void>
}

/** Moves the page as the system moves its own. */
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

/** A store's own shop for what is used up: bought, recorded with the game, then finished, so that it can be bought again. */
export interface Billing {
  store: 'Google' | 'iOS' | 'Amazon'
  /** How many of one product a purchase can hold. */
  maxQuantity: number
  /**
   * Resolves with those of the products that the store sells, or with undefined on a phone that has no billing at all.
   * Rejects when there is no list of products now, and may then be called again. `delivered` gets the purchases that no
   * `buy` has returned: approved later, left from an earlier start, or refunded. It may get one several times; the charge
   * tells which it is.
   */
  start(products: string[], delivered: (purchase: StorePurchase) => void): Promise<StoreProduct[] | undefined>
  /** Settles when the member is done with the store's questions. One at a time; rejects only before the start. */
  buy(product: string, quantity?: number, member?: string): Promise<Bought>
  /** Paid for and not yet finished. Rejects when the store didn't answer: what was known then still holds. */
  unfinished(): Promise<StorePurchase[]>
  /** Tells the store that the member has what was paid for; rejects when it didn't take note. */
  finish(purchase: StorePurchase): Promise<void>
  /** Sells without money, to try things out. Known after the start, and not to every store. */
  sandbox?(): boolean | undefined
}

export interface StoreProduct {
  /** Its name at the store, as given to `start`. */
  id: string
  title: string
  price: number
  /** "USD"; '' when the store doesn't tell. */
  currency: string
  /** The price as the store writes it: "$24.99". */
  priceText: string
}

export interface StorePurchase {
  /** The product's name at the store. */
  product: string
  /** The store's number for the payment: no other purchase has it. */
  charge: string
  /** What the game's server proves the purchase with. */
  receipt: string
  /** How many the store sold, which may be fewer than were asked for. */
  quantity: number
  /** The store gave the money back. */
  canceled: boolean
  /** Who bought it, where the store carries that along. */
  member?: string
}

export type Bought =
  | { outcome: 'bought'; purchase: StorePurchase }
  /**
   * waiting: somebody has to approve first, such as a parent; `delivered` tells when that has happened.
   * owned: an earlier purchase isn't finished, see `unfinished`. `reason` is the store's own text.
   */
  | { outcome: 'waiting' | 'canceled' | 'owned' | 'unavailable' | 'failed'; reason?: string }

/** Reads a payment card with the camera. */
export interface CardScannerFacility {
  canScan(): Promise<boolean>
  /** What could be read; rejects when the member gave up. */
  scan(): Promise<ScannedCard>
}

export interface ScannedCard {
  name?: string
  number?: string
  month?: number
  year?: number
  code?: string
}

/** The phone's maker knows which search ad led to the app. */
export interface AttributionFacility {
  /** Facts by name ("iad-campaign-id"), null without an ad. The reason of a failure has a `code`. */
  read(): Promise<unknown>
}

export interface TrackerFacility {
  start(propertyId: string): Promise<void>
  setUserId(id: string): void
  setAppVersion(version: string): void
  /** The plug-in's own reports of what nobody caught. */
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
