import { defineStore } from 'pinia'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { withoutQuery } from '@/app/masking'
import { useSettingsService } from '@/app/settings/SettingsService'
import { bridge, type InAppWindow, type Stop } from '@/bridge'
import { tell } from '@/components/layout/popup'
import { useRedirectService } from '@/components/layout/RedirectService'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { hostOf, isOwnPage, isWebAddress, mayOpen, screenOf } from './addresses'
import { reachNetwork } from './reachNetwork'
import { windowOptions, type WindowOptions } from './windowOptions'

const log = logger('URLService')

type Progress = 'loaded' | 'retry'

interface OpenOptions extends WindowOptions {
  /**
   * Called with "loaded" when the page has appeared, and with "retry" each time the member tries again but is still
   * offline.
   */
  notify?(progress: Progress): void
  /**
   * Opens a page of another web site inside the app. "window" uses the app's own window, which alone remembers that
   * the member has signed in there.
   */
  within?: 'app' | 'window'
  /** Fields to post to the address. The page opens in the app's own window, and the visit isn't recorded. */
  form?: Record<string, string>
  /** Extra fields for the usage record when the link leads to another web site. False: don't record the tap. */
  record?: Record<string, string> | false
  /** Title and text of the message if the page can't be loaded. */
  notFound?: ErrorTexts
}

type ErrorTexts = [title: string, text: string]

export const FILE_NOT_FOUND: ErrorTexts = [
  'File Not Found',
  'Sorry, the content you selected is no longer available.',
]

const PAGE_NOT_FOUND: ErrorTexts = ['Page Not Found', 'Sorry, the selected content is no longer available.']

/**
 * On iOS a page counts as loaded after this time (ms), because pages that redirect at once never report that they
 * have loaded.
 */
const LOADED_AFTER = 750

interface Pending {
  promise: Promise<boolean>
  resolve(result: boolean): void
  reject(reason: Error): void
  listeners: NonNullable<OpenOptions['notify']>[]
}

/** A web page that is open, or that is loading in the background. */
interface Page {
  hidden?: boolean
  show?(): void
  close(): void
  stops: Stop[]
}

/** Opens any address: as a screen of the app, in a window inside the app, or in another app. */
export const useURLService = defineStore('URLService', () => {
  const settings = useSettingsService()
  const onIOS = () => settings.source === 'iOS'

  /**
   * The promise that all callers of `open` wait for. If `open` is called again before it settles, both calls share
   * it.
   */
  let pending: Pending | undefined
  /** State of the open web page. "system": it is open in another app, and the member hasn't come back yet. */
  let status: 'loading' | 'loaded' | 'system' | undefined
  let page: Page | undefined
  let timer: ReturnType<typeof setTimeout> | undefined

  /**
   * Opens an address. Resolves with true when the member has closed the page or come back to the app, and with false
   * if no page could be opened. `cancel` makes it reject.
   */
  function open(url: string | null | undefined | false, options: OpenOptions = {}): Promise<boolean> {
    const opening = (pending ??= newPending())
    if (options.notify) opening.listeners.push(options.notify)
    visit(String(url || '').trim(), options, opening).catch((reason) => {
      log.warn('Cannot open:', reason)
      settle(false)
    })
    return opening.promise
  }

  async function visit(address: string, options: OpenOptions, opening: Pending): Promise<void> {
    const screen = screenOf(address)
    if (screen) {
      uncover()
      useRedirectService().go(screen)
      return settle(true)
    }
    if (!mayOpen(address)) {
      log.warn(address ? `Not an address to open: ${withoutQuery(address)}` : 'No URL provided!')
      return settle(false)
    }
    if (!settings.online) {
      const reached = await reachNetwork(() => tellCallers('retry'))
      if (pending !== opening) return
      if (!reached) return settle(false)
    }
    const { inAppBrowser, systemBrowser } = bridge()
    const ownWindow = options.form || options.hidden || (options.within === 'window' && inAppBrowser)
    // Browsers open a window only directly after a tap. So wait for `openView` only if there is one.
    if (!ownWindow && isWebAddress(address) && systemBrowser?.openView) {
      if ((await openView(address, options)) || pending !== opening) return
    }
    const inside = options.within || belongsInside(address)
    if (ownWindow || (inside && inAppBrowser)) openWindow(address, options)
    else openOutside(address, options)
  }

  /**
   * True if a page of the game opens inside the app. Apple's devices show only secure pages there, so "http:" pages
   * open outside if the game has a secure address.
   */
  const belongsInside = (address: string) =>
    isOwnPage(address) && !(onIOS() && settings.baseUrl !== settings.apiUrl && /^http:/i.test(address))

  /** Opens a web page in the system's browser view, which covers the app. Returns false if that fails. */
  async function openView(address: string, options: OpenOptions): Promise<boolean> {
    const browser = bridge().systemBrowser!
    const view: Page = { close: () => browser.closeView?.(), stops: [] }
    const ifCurrent = (what: () => void) => () => {
      if (page === view && status) what()
    }
    setPage(view)
    try {
      await browser.openView!(address, {
        opened: ifCurrent(() => onIOS() && countAsLoadedSoon()),
        loaded: ifCurrent(loaded),
        closed: ifCurrent(close),
      })
    } catch (reason) {
      log.debug('No browser view:', reason)
      unfollow()
      page = undefined
      return false
    }
    record(address, options)
    return true
  }

  function openWindow(address: string, options: OpenOptions): void {
    const { notify: _, within: _w, form, record: _r, notFound, ...look } = options
    const window = bridge().inAppBrowser?.open(address, windowOptions(look), form)
    if (!window) return settle(false)
    setPage({
      hidden: options.hidden,
      show: () => window.show(),
      close: () => window.close(),
      stops: follow(window, address, notFound),
    })
    record(address, options)
  }

  function follow(window: InAppWindow, address: string, notFound?: ErrorTexts): Stop[] {
    let arrived = false
    return [
      window.onLoadStart(() => onIOS() && countAsLoadedSoon()),
      window.onLoadStop(() => {
        arrived = true
        loaded()
      }),
      window.onLoadError((reason) => {
        // If the page has already loaded, this error belongs to a part of it or to the next page. Keep the window
        // open: the member may be filling in a form.
        if (arrived || reason.address !== address)
          log.warn(`${withoutQuery(reason.address)}: ${reason.message}`)
        else void fail(notFound)
      }),
      window.onExit(close),
    ]
  }

  function openOutside(address: string, options: OpenOptions): void {
    if (!bridge().systemBrowser?.openOutside(address)) return settle(false)
    unfollow()
    status = 'system'
    record(address, options)
  }

  listen('app:active', () => {
    if (status !== 'system') return
    status = undefined
    settle(true)
  })

  function setPage(next: Page): void {
    unfollow()
    // Another page opens now, so close the one that was loading in the background.
    if (page?.hidden) page.close()
    page = next
    status = 'loading'
  }

  function unfollow(): void {
    clearTimeout(timer)
    for (const stop of page?.stops.splice(0) ?? []) stop()
    status = timer = undefined
  }

  /**
   * Called when a page begins to load on iOS. The page counts as loaded after a short time, even if it never reports
   * that.
   */
  function countAsLoadedSoon(): void {
    timer ??= setTimeout(loaded, LOADED_AFTER)
  }

  function loaded(): void {
    if (!pending || status !== 'loading') return
    status = 'loaded'
    tellCallers('loaded')
  }

  async function fail(notFound = PAGE_NOT_FOUND): Promise<void> {
    closePage()
    await tell(...notFound)
    settle(false)
  }

  /** Shows the page that is loading in the background. */
  function show(): void {
    if (page) page.hidden = false
    page?.show?.()
  }

  function closePage(): void {
    unfollow()
    page?.close()
    page = undefined
    // The status bar gets the wrong color while the system's window slides away. Set it back afterwards.
    if (onIOS()) setTimeout(() => bridge().statusBar?.setStyle('light'), 800)
  }

  function close(): void {
    const hadPage = status !== undefined
    closePage()
    settle(hadPage)
  }

  /**
   * Closes the web page that covers the app, since the member has chosen a screen of the app in a notification or in the
   * menu of its icon. For the callers of `open`, the member has come back.
   */
  function uncover(): void {
    if (page && !page.hidden) close()
  }

  /** Stops waiting for the page that is open. Its window stays open. */
  function cancel(): void {
    unfollow()
    pending?.reject(new Error('Canceled.'))
    pending = undefined
  }

  function settle(result: boolean): void {
    const settled = pending
    pending = undefined
    settled?.resolve(result)
  }

  function tellCallers(progress: Progress): void {
    for (const listener of [...(pending?.listeners ?? [])]) listener(progress)
  }

  return { open, cancel, show, close, uncover }
})

function newPending(): Pending {
  const pending = { listeners: [] } as unknown as Pending
  pending.promise = new Promise((resolve, reject) => Object.assign(pending, { resolve, reject }))
  // Callers may ignore the promise. Without this line, `cancel` would then cause an unhandled rejection.
  pending.promise.catch(() => {})
  return pending
}

/**
 * Records the visit for usage statistics. Leaves out query and fragment of the address, which may hold the member's
 * token.
 */
function record(address: string, options: OpenOptions): void {
  if (options.form || options.record === false) return
  const analytics = useAnalyticsService()
  const link = withoutQuery(address)
  if (isOwnPage(address)) analytics.trackView({ location: new URL(link).pathname })
  else if (isWebAddress(address)) {
    analytics.trackEvent('click', {
      link_url: link,
      outbound: true,
      link_domain: hostOf(link),
      ...options.record,
    })
  }
}
