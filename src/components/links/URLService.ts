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
   * Called with "loaded" once the page has appeared, and with "retry" when the member tries again while still
   * offline.
   */
  notify?(progress: Progress): void
  /**
   * Opens another site's page inside the app. Use "window" for pages that need a sign-in from an earlier visit: only
   * the app's own window shares it.
   */
  within?: 'app' | 'window'
  /** Fields to post to the address, in the app's own window. Such visits aren't recorded. */
  form?: Record<string, string>
  /** Extra fields for the usage record of a link to another site. False: don't record the link. */
  record?: Record<string, string> | false
  /** Shown when the page can't be loaded. */
  notFound?: ErrorTexts
}

type ErrorTexts = [title: string, text: string]

export const FILE_NOT_FOUND: ErrorTexts = [
  'File Not Found',
  'Sorry, the content you selected is no longer available.',
]

const PAGE_NOT_FOUND: ErrorTexts = ['Page Not Found', 'Sorry, the selected content is no longer available.']

/** On iOS a page counts as loaded after this many ms, since one that redirects at once never reports it. */
const LOADED_AFTER = 750

interface Pending {
  promise: Promise<boolean>
  resolve(result: boolean): void
  reject(reason: Error): void
  listeners: NonNullable<OpenOptions['notify']>[]
}

/** A page that is shown, or being loaded in the background. */
interface Page {
  hidden?: boolean
  show?(): void
  close(): void
  stops: Stop[]
}

/** Opens an address where it belongs: as a screen, in a window of the app, or outside the app. */
export const useURLService = defineStore('URLService', () => {
  const settings = useSettingsService()
  const onIOS = () => settings.source === 'iOS'

  /** What callers wait for. A second call while a page is opening shares it. */
  let pending: Pending | undefined
  /** State of the open page. "system": the member is outside the app. */
  let status: 'loading' | 'loaded' | 'system' | undefined
  let page: Page | undefined
  let timer: ReturnType<typeof setTimeout> | undefined

  /**
   * Resolves true when the page was closed or the member is back in the app, and false when there was nothing to
   * show. `cancel` makes it reject.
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
    // Browsers open a window only directly after a tap, so don't wait here when there is no view to open.
    if (!ownWindow && isWebAddress(address) && systemBrowser?.openView) {
      if ((await openView(address, options)) || pending !== opening) return
    }
    const inside = options.within || belongsInside(address)
    if (ownWindow || (inside && inAppBrowser)) openWindow(address, options)
    else openOutside(address, options)
  }

  /** Apple's devices show only secure pages inside the app, so use the secure address where the game has one. */
  const belongsInside = (address: string) =>
    isOwnPage(address) && !(onIOS() && settings.baseUrl !== settings.apiUrl && /^http:/i.test(address))

  /** Opens the system's browser view above the app. Returns false when it can't be shown. */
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
        // This error belongs to a later page or to a part of the page. Keep the window: the member may be filling in
        // a form.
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
    // Close a page that was loaded in the background, now that another one opens.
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
   * Called when a page begins to load. Counts the page as loaded after a short time, even if it doesn't report that.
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

  /** Shows a page that was opened in the background. */
  function show(): void {
    if (page) page.hidden = false
    page?.show?.()
  }

  function closePage(): void {
    unfollow()
    page?.close()
    page = undefined
    // The system's window changes the status bar as it slides away, so set it back afterwards.
    if (onIOS()) setTimeout(() => bridge().statusBar?.setStyle('light'), 800)
  }

  function close(): void {
    const hadPage = status !== undefined
    closePage()
    settle(hadPage)
  }

  /** Stops waiting for a page. Its window stays open. */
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

  return { open, cancel, show, close }
})

function newPending(): Pending {
  const pending = { listeners: [] } as unknown as Pending
  pending.promise = new Promise((resolve, reject) => Object.assign(pending, { resolve, reject }))
  // The caller may not wait for the page, so nobody may handle this rejection.
  pending.promise.catch(() => {})
  return pending
}

/** Records only the address without query and fragment, which may hold the member's token. */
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
