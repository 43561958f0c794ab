import { InAppBrowser, type OpenWebViewOptions } from '@capgo/inappbrowser'
import { windowSignals } from '@/bridge/browser/windows'
import type { InAppBrowserFacility } from '@/bridge/types'
import { subscription, ignoreFailure } from './subscription'

/** After an error, wait this many ms before reporting it: on iPhones a redirect looks like an error at first. */
const REDIRECT_WITHIN = 500

/** Opens pages in web views on top of the app. They share their cookies, so a sign-in is kept for the next one. */
export function inAppBrowserFacility(platform: string): InAppBrowserFacility {
  return {
    // Not only those of one site: Android would leave the cookies that a site shares with its subdomains.
    clearCookies: () => InAppBrowser.clearAllCookies(),
    open(address, options, form) {
      const { loadStart, loadStop, loadError, exit, listening } = windowSignals()
      let [started, loaded, closed] = [false, false, false]
      let failing: ReturnType<typeof setTimeout> | undefined

      function fail(message = 'The page cannot be loaded.') {
        // Errors of pages that the member opens later don't matter.
        if (!loaded) loadError.tell({ address, message })
      }

      /**
       * Calls the listener only for events of this window. Each listener gets the events of all windows, some even
       * before `open` has returned this window's id.
       */
      const ours =
        <Event extends { id?: string }>(listener: (event: Event) => void) =>
        (event: Event) =>
          void opened.then((id) => id !== undefined && event.id === id && listener(event))

      const stops = [
        InAppBrowser.addListener(
          'urlChangeEvent',
          ours(({ url }) => {
            clearTimeout(failing)
            // Skip the first event: it is for the requested page, which is reported when it has loaded.
            if (started) loadStart.tell(url)
            started = true
          }),
        ),
        InAppBrowser.addListener(
          'browserPageLoaded',
          ours(() => {
            clearTimeout(failing)
            loaded = true
            loadStop.tell(address)
          }),
        ),
        InAppBrowser.addListener(
          'pageLoadError',
          ours(() => {
            // Not every error means that the page failed. Android also reports missing images, iPhones also report
            // redirects.
            clearTimeout(failing)
            if (platform === 'ios') failing = setTimeout(fail, REDIRECT_WITHIN)
            else if (!started) fail()
          }),
        ),
        InAppBrowser.addListener('closeEvent', ours(end)),
      ].map(subscription)

      function end() {
        if (closed) return
        closed = true
        clearTimeout(failing)
        for (const stop of stops) stop()
        exit.tell()
      }

      const opened: Promise<string | undefined> = InAppBrowser.openWebView({
        url: address,
        ...appearance(options),
        ...(form && post(form)),
      }).then(
        ({ id }) => id,
        (reason) => {
          fail(reason?.message)
          end()
          return undefined
        },
      )

      return {
        ...listening,
        show: () => void opened.then((id) => id && !closed && ignoreFailure(InAppBrowser.show({ id }))),
        close: () => void opened.then((id) => id && !closed && ignoreFailure(InAppBrowser.close({ id }))),
      }
    },
  }
}

/** Always shows the title bar: without its button there is no way back on an iPhone. */
function appearance(options: string): Partial<OpenWebViewOptions> {
  const given = new Map(options.split(',').map((option) => option.split('=') as [string, string]))
  const style = getComputedStyle(document.body)
  // The build shortens #000000 to #000, which Android can't read.
  const color = (name: string) =>
    style
      .getPropertyValue(name)
      .trim()
      .replace(/^#(.)(.)(.)$/, '#$1$1$2$2$3$3') || undefined
  return {
    hidden: ['yes', '1'].includes(given.get('hidden') ?? ''),
    enableZoom: given.get('zoom') !== 'no',
    // An empty title shows the page's host.
    title: '',
    toolbarColor: color('--bar'),
    toolbarTextColor: color('--on-bar'),
    // The back button first returns to the previous page.
    activeNativeNavigationForWebview: true,
  }
}

/** Sends the fields in the request's body, so that they appear in no address and no history. */
function post(form: Record<string, string>): Partial<OpenWebViewOptions> {
  return {
    method: 'POST',
    body: new URLSearchParams(form).toString(),
    headers: { 'Content-Type': 'application/x-www-form-urlencoded' },
  }
}
