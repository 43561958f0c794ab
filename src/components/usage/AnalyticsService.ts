/*
 * Collects views, events, sales and errors in a short queue in memory and passes them to the
 * trackers. The recording functions drop empty input and call `add`, which queues the entry and
 * calls `flush`. `flush` looks at the connection, the battery and the trackers, starts them if
 * needed and sets a timer for `send`. `send` then empties the queue through `deliver`, which
 * prepares each entry once and reports it to each tracker. App events call `resume` or `hold` to
 * restart or stop the timer, and the queue survives both.
 */
import { defineStore } from 'pinia'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { isRecord } from '@/app/readers'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useCacheService } from '@/app/stores/CacheService'
import { openStore } from '@/app/stores/openStore'
import { tell } from '@/components/layout/popup'
import { useLoginService } from '@/components/login/LoginService'
import { startTrackers } from '@/components/usage/trackers'
import { appHome, installerId } from '@/components/usage/trackers/appFacts'
import type { Tracker } from '@/components/usage/trackers/Tracker'
import type { EventData, PageView, Sale } from './analyticsRecords'
import { createReferrers } from './createReferrers'
import { errorRecord } from './errorTexts'
import { toOrder, withoutSecrets, viewedPage, viewedScreen } from './trackerRecords'
import { catchErrors, uncaughtNotice, uncaughtRecord } from './uncaughtErrors'

const log = logger('AnalyticsService')

/** ms to wait after the last record before sending, so that several go out together. */
const SEND_DELAY = 1000
const MAX_EVENTS = 20
/** On a low battery, wait until there are this many records. */
const WORTH_SENDING = 5

/**
 * Entries hold what the caller gave, and `deliver` prepares it when it is sent. Only an error is
 * turned into its final text at once. A sale that is changed while it waits is sent with the
 * change.
 */
type Entry =
  | { kind: 'view'; view: PageView | string }
  | { kind: 'event'; name: string; data?: EventData }
  | { kind: 'sale'; sale: Sale }
  | { kind: 'error'; message: string; fatal: boolean }

/** Records how the app is used. It never throws and never delays the caller. */
export const useAnalyticsService = defineStore('AnalyticsService', () => {
  const settings = useSettingsService()
  const cache = useCacheService()
  const store = openStore('analytics')
  // These three are read once, when the service is created. The connection, pause and battery are
  // read from `settings` each time.
  const { appname, id, baseUrl } = settings
  const { getReferrer, setReferrer } = createReferrers(baseUrl)

  let queue: Entry[] = []
  // Undefined when no sending is planned. `resume` and `send` rely on this, so whoever stops the
  // timer must also reset it.
  let timer: ReturnType<typeof setTimeout> | undefined
  let trackers: Tracker[] = []
  let starting: Promise<void> | undefined
  // Set when the start throws and not reset afterwards. From then on `add` refuses records and
  // `mayTalk` is false.
  let failed = false

  // ---------------------------------------------------------------- what is recorded

  /** Records a page view. A text is its address or the screen's name. */
  function trackView(view: PageView | string): void {
    // A text counts as a title only for this check. The entry keeps the text itself, and
    // `viewedPage` decides later whether it is an address.
    const { location = '', title = '' } = typeof view === 'string' ? { title: view } : (view ?? {})
    if (location.trim() || title.trim()) add({ kind: 'view', view })
  }

  function trackEvent(name: string, data?: EventData): void {
    if (name?.trim()) add({ kind: 'event', name, data })
  }

  function trackSale(sale: Sale): void {
    if (isRecord(sale) && sale.id) add({ kind: 'sale', sale })
  }

  function trackError(error: unknown, fatal = false): void {
    const message = errorRecord(error)
    if (message) add({ kind: 'error', message, fatal })
  }

  function add(entry: Entry): void {
    if (failed) return
    queue = [...queue, entry].slice(-MAX_EVENTS)
    flush()
  }

  // ---------------------------------------------------------------- when it is sent

  const isInitialized = () => settings.started && (failed || trackers.length > 0)
  const mayTalk = () => settings.started && !settings.paused && settings.online && !failed

  /** Sends the waiting records, one second after the last call or immediately. */
  function flush(immediate = false): void {
    if (!mayTalk() || settings.battery === 'critical') return
    // Tries again with the same urgency once the trackers run. The check after `init` matters: if
    // no tracker is set up, calling `flush` again would start an endless round.
    if (!isInitialized()) return void init().then(() => isInitialized() && flush(immediate))
    if (!queue.length || (settings.battery === 'low' && queue.length < WORTH_SENDING)) return
    // Each call restarts the wait, so records that keep coming within a second of each other
    // postpone the sending, and the queue keeps the newest.
    clearTimeout(timer)
    timer = setTimeout(send, immediate ? 0 : SEND_DELAY)
  }

  function send(): void {
    timer = undefined
    try {
      // An entry leaves the queue before it is delivered, so it isn't sent twice if something
      // throws. The loop stops when a new timer has been set meanwhile, and that timer sends the
      // rest.
      while (queue.length && !timer && mayTalk()) deliver(queue.shift()!)
    } catch (reason) {
      log.warn('[LOG] Sending stopped:', reason)
    }
  }

  function deliver(entry: Entry): void {
    if (entry.kind === 'event') {
      const data = withoutSecrets(entry.data)
      return report((tracker) => tracker.event(entry.name, data))
    }
    if (entry.kind === 'sale') {
      const sale = toOrder(entry.sale)
      return report((tracker) => tracker.sale(sale))
    }
    if (entry.kind === 'error') return report((tracker) => tracker.error(entry.message, entry.fatal))
    // Prepared once, outside `report`, because it moves the referrer history. Doing it for each
    // tracker would make the page its own predecessor. A view without an address goes out as a
    // screen instead.
    const page = viewedPage(entry.view, { appname, id, baseUrl, setReferrer })
    const screen = page ? undefined : viewedScreen(entry.view)
    if (page) report((tracker) => tracker.page(page))
    if (screen) report((tracker) => tracker.screen(screen))
  }

  // Catches errors for each tracker separately, so that one that throws doesn't keep the record
  // from the others.
  function report(what: (tracker: Tracker) => void): void {
    for (const tracker of trackers) {
      try {
        what(tracker)
      } catch (reason) {
        log.warn('[LOG] A tracker failed:', reason)
      }
    }
  }

  function resume(): void {
    // If a timer is already running, the records go out when it ends.
    if (!timer) flush(true)
  }

  function hold(): void {
    clearTimeout(timer)
    timer = undefined
  }

  // ---------------------------------------------------------------- the trackers

  /** Starts the trackers if possible. Until then records wait. */
  async function init(): Promise<void> {
    if (!mayTalk() || isInitialized()) return
    // Calls that come during a start share its promise. It is cleared afterwards, so a start that
    // found no tracker can be repeated.
    await (starting ??= start().finally(() => (starting = undefined)))
  }

  async function start(): Promise<void> {
    const { version, inApp, debug } = settings
    const home = appHome(id, appname)
    try {
      trackers = await startTrackers({
        appname,
        id,
        version,
        baseUrl,
        inApp,
        debug,
        home,
        installer: installerId(settings.source),
        getMember: useLoginService().getMember,
        clientId: (name) => cache.get<string>(store, name),
        keepClientId: (name, clientId) => cache.set(store, name, clientId),
      })
      // Makes the home page the one that led to the first view.
      if (trackers.length) setReferrer(home.path)
    } catch (reason) {
      failed = true
      log.warn('[LOG] Cannot initialize!', reason)
    }
  }

  /** Uses the signed-in member's id unless another is given. */
  function setUserId(id = useLoginService().getMember()?.memberid): void {
    // Accepts digits with at least one that isn't 0: "0042" passes, but "0", an empty text and a
    // missing id don't.
    if (mayTalk() && /^0*[1-9]\d*$/.test(String(id))) report((tracker) => tracker.setUserId(String(id)))
  }

  function memberChanged(): void {
    if (isInitialized()) setUserId()
    else void init()
  }

  function clearCache(): void {
    // A timer that is still running does no harm, since `send` then finds an empty queue.
    queue = []
    cache.clear(store)
  }

  // These events may come in any order. `flush` checks all conditions itself, so "app:active"
  // sends nothing while the phone is offline.
  listen('app:started', resume)
  listen('app:active', resume)
  listen('app:online', resume)
  listen('battery:ok', resume)
  listen('app:paused', hold)
  listen('app:offline', hold)
  listen('battery:critical', hold)
  listen('event:login', memberChanged)
  listen('update:member', memberChanged)
  // What the next person does isn't the member's doing.
  listen('event:logout', () => report((tracker) => tracker.setUserId(null)))

  catchErrors(async (uncaught) => {
    log.error(uncaught.error || uncaughtNotice(uncaught))
    if (!settings.started) return
    if (settings.debug && !settings.paused) {
      void tell('Error Found', uncaughtNotice(uncaught))
    }
    // If the trackers can't start now because the phone is offline, `init` returns at once and the
    // error waits in the queue.
    await init()
    trackError(uncaughtRecord(uncaught), true)
  })

  return {
    trackView,
    trackEvent,
    trackSale,
    trackError,
    init,
    isInitialized,
    setUserId,
    flush,
    getReferrer,
    setReferrer,
    clearCache,
  }
})
