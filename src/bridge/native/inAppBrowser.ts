import { InAppBrowser, type OpenWebViewOptions } from '@capgo/inappbrowser'
import { windowSignals } from '@/bridge/browser/windows'
import type { InAppBrowserFacility } from '@/bridge/types'
import { subscription, wish } from './subscription'

/** How long a page that replaces another one takes to show up, at most. */
const REPLACED_WITHIN = 500

/** Web views on top of the app. All share their cookies: a sign-in in one holds in the next. */
export function inAppBrowserFacility(platform: string): InAppBrowserFacility {
  return {
    open(address, options, form) {
      const { loadStart, loadStop, loadError, exit, listening } = windowSignals()
      let [started, loaded, closed] = [false, false, false]
      let failing: ReturnType<typeof setTimeout> | undefined

      function fail(message = 'The page cannot be loaded.') {
        // Pages that come later are the member's own way.
        if (!loaded) loadError.tell({ address, message })
      }

      /** Every window hears the events of all; ours may come before we know which one we are. */
      const ours =
        <Event extends { id?: string }>(listener: (event: Event) => void) =>
        (event: Event) =>
          void opened.then((id) => id !== undefined && event.id === id && listener(event))

      const stops = [
        InAppBrowser.addListener(
          'urlChangeEvent',
          ours(({ url }) => {
            clearTimeout(failing)
            // The first is the page that was asked for, which tells by itself when it has come.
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
            // Android also reports each picture that is missing, but not before the page itself has begun.
            // An iPhone reports a page that sends on to another one as failed.
            clearTimeout(failing)
            if (platform === 'ios') failing = setTimeout(fail, REPLACED_WITHIN)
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
        ...look(options),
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
        show: () => void opened.then((id) => id && !closed && wish(InAppBrowser.show({ id }))),
        close: () => void opened.then((id) => id && !closed && wish(InAppBrowser.close({ id }))),
      }
    },
  }
}

/** There is a bar always: without its button nobody finds back from a page on an iPhone. */
function look(options: string): Partial<OpenWebViewOptions> {
  const wanted = new Map(options.split(',').map((option) => option.split('=') as [string, string]))
  const style = getComputedStyle(document.body)
  // The build writes #000000 as #000, which Android doesn't know.
  const color = (name: string) =>
    style
      .getPropertyValue(name)
      .trim()
      .replace(/^#(.)(.)(.)$/, '#$1$1$2$2$3$3') || undefined
  return {
    hidden: ['yes', '1'].includes(wanted.get('hidden') ?? ''),
    enableZoom: wanted.get('zoom') !== 'no',
    // Left empty, it becomes the host of the page.
    title: '',
    toolbarColor: color('--bar'),
    toolbarTextColor: color('--on-bar'),
    // The back button first goes back through the pages.
    activeNativeNavigationForWebview: true,
  }
}

/** The fields travel in the request's body: they are in no address and no history. */
function post(form: Record<string, string>): Partial<OpenWebViewOptions> {
  return {
    method: 'POST',
    body: new URLSearchParams(form).toString(),
    headers: { 'Content-Type': 'application/x-www-form-urlencoded' },
  }
}
