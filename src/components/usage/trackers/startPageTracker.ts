/*
 * Feeds the older analytics library through its global command function. Starting creates the
 * tracker, sets the app's fields and sends a first page view for the app's home path; the returned
 * methods then go through the same tracker. Fields that are set stay in force for later hits, so
 * the setup has to come before the first `send`.
 */
import { summarise } from './summarise'
import type { Tracker, TrackerFacts } from './Tracker'

declare global {
  interface Window {
    /** The older analytics library, if the page around the app has loaded it. */
    trackerCommand?: (...command: unknown[]) => void
  }
}

/** The library passes this to a command function once it is ready. */
interface ReadyTracker {
  get(field: string): string | undefined
}

export function startPageTracker(facts: TrackerFacts): Tracker {
  // Must exist by now: `startTrackers` calls this only after finding the function on the window.
  const command = window.trackerCommand!
  const { appname, baseUrl, debug, inApp, home } = facts
  const { memberid } = facts.getMember() ?? {}
  command('create', import.meta.env.VITE_TRACKER_PROPERTY, {
    cookieDomain: 'none',
    ...(inApp && { storage: 'none', clientId: facts.clientId('ga') }),
    ...(memberid && { userId: memberid }),
  })
  // The first two tasks would abort tracking on a page that isn't served over HTTP or can't store
  // cookies, as can happen inside an app.
  if (inApp) {
    for (const task of ['checkProtocolTask', 'checkStorageTask', 'historyImportTask'])
      command('set', task, null)
  }
  command('set', 'transportUrl', `${import.meta.env.VITE_ANALYTICS_HOST ?? ''}/collect`)
  command('set', {
    appName: appname,
    appId: facts.id,
    appVersion: facts.version,
    dataSource: 'app',
    forceSSL: true,
  })
  if (baseUrl) {
    command('set', 'location', `${baseUrl}/`)
    command('set', 'hostname', new URL(baseUrl).host)
  }
  command('set', 'appInstallerId', facts.installer)
  if (inApp) {
    // The id is kept so that the next launch can hand it to `create`, since no cookie holds it
    // here.
    command((tracker: ReadyTracker) => {
      const id = tracker.get('clientId')
      if (id) facts.keepClientId('ga', id)
    })
  }
  command('require', 'displayfeatures')
  // With a base URL the full address goes to `location`; with an empty one `page` gets just the
  // path, such as `/golf/`.
  command('set', baseUrl ? 'location' : 'page', baseUrl + home.path)
  command('send', 'pageview')

  return {
    setUserId: (id) => command('set', 'userId', id),
    page({ address, parameters }) {
      command('set', address.startsWith('/') ? 'page' : 'location', address)
      if (parameters.page_title) command('set', 'title', parameters.page_title)
      if (parameters.page_referrer) command('set', 'referrer', parameters.page_referrer)
      command('send', 'pageview')
    },
    screen: ({ name }) => command('send', 'screenview', { screenName: name }),
    event(name, data) {
      if (!debug) return
      const { category, label, value } = summarise(name, data)
      command('send', 'event', category, name, label, value)
    },
    sale({ id, total, items }) {
      // Read at the time of the sale, as somebody may have signed in or out since the start.
      const member = facts.getMember()
      command('require', 'ecommerce')
      command('ecommerce:addTransaction', {
        id,
        affiliation: appname,
        revenue: total,
        tax: 0,
        shipping: 0,
        currency: 'USD',
        ...(member && { city: member.city, state: member.state, country: member.country || 'US' }),
      })
      for (const item of items) command('ecommerce:addItem', { id, ...item })
      command('ecommerce:send')
    },
    error: (exDescription, exFatal) => command('send', 'exception', { exDescription, exFatal }),
  }
}
