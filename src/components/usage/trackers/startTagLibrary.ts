/*
 * Feeds the tag library through a queue on the window. Commands pushed before the script arrives
 * wait there and run in the order they were queued, which is why `js` and `config` come first and
 * the home page's fields are set before the first page view. The returned methods push onto the
 * same queue, so they can be called at once without waiting for the script.
 */
import type { Order, OrderItem, Tracker, TrackerFacts } from './Tracker'

declare global {
  interface Window {
    /** Commands for the library. They wait here until it has loaded. */
    dataLayer?: unknown[]
    analyticsCommand?: (...command: unknown[]) => void
  }
}

const env = import.meta.env

function command(..._command: unknown[]): void {
  // The library recognizes a command by its type: it must be an `arguments` object.
  // eslint-disable-next-line prefer-rest-params
  window.dataLayer!.push(arguments)
}

function loadLibrary(measurementId: string): void {
  const script = document.createElement('script')
  script.async = true
  script.src = `${env.VITE_TAG_LIBRARY || 'lib/analytics.js'}?id=${encodeURIComponent(measurementId)}`
  document.head.append(script)
}

export function startTagLibrary(facts: TrackerFacts): Tracker {
  const measurementId: string = env.VITE_MEASUREMENT_ID
  // Keeps a queue that already exists, along with the commands in it.
  window.dataLayer ??= []
  window.analyticsCommand = command
  // Gives the time at which the page began to load, not the time of this call.
  command('js', new Date(performance.timeOrigin))
  loadLibrary(measurementId)

  const { appname, baseUrl, inApp, home } = facts
  const { memberid } = facts.getMember() ?? {}
  // The automatic page view is off because one is sent below, once the home page's title and
  // address are set; leaving it on would count the start twice.
  command('config', measurementId, {
    transport_url: env.VITE_ANALYTICS_HOST,
    first_party_collection: true,
    send_page_view: false,
    ...(inApp && { client_id: facts.clientId('gtag'), client_storage: 'none' }),
    ...(inApp && location.protocol === 'https:' && { cookie_flags: 'SameSite=None;Secure' }),
    ...(memberid && { user_id: memberid }),
    ...(facts.debug && { debug_mode: true }),
  })
  command('set', { app_name: appname, app_id: facts.id, app_version: facts.version, data_source: 'app' })
  if (baseUrl) {
    command('set', 'location', `${baseUrl}/`)
    command('set', 'hostname', new URL(baseUrl).host)
  }
  command('set', { app_installer_id: facts.installer })
  command('set', {
    page_title: home.title,
    ...(baseUrl ? { page_location: baseUrl + home.path } : { page_path: home.path }),
  })
  command('event', 'page_view')
  // In the app the library stores nothing itself, so its id is kept here and comes back as
  // `client_id` at the next launch.
  if (inApp) command('get', measurementId, 'client_id', (id?: string) => id && facts.keepClientId('gtag', id))

  return {
    setUserId: (id) => command('set', { user_id: id }),
    page({ parameters }) {
      // Fields given to `set` also apply to later events, unlike those passed along with a single
      // event as in `screen`.
      command('set', parameters)
      command('event', 'page_view')
    },
    screen: ({ name, parameters }) => command('event', 'screen_view', { screen_name: name, ...parameters }),
    event: (name, data) => command('event', name, data),
    sale: (order) => command('event', 'purchase', purchase(order, appname)),
    error: (description, fatal) => command('event', 'exception', { description, fatal }),
  }
}

const purchase = ({ id, total, promo, items }: Order, affiliation: string) => ({
  currency: 'USD',
  transaction_id: id,
  value: total,
  affiliation,
  shipping: 0,
  tax: 0,
  items: items.map((item, index) => ({
    item_id: item.sku,
    item_name: item.name,
    item_brand: 'Qorvanta',
    affiliation,
    currency: 'USD',
    index,
    price: item.price,
    quantity: item.quantity,
    ...categories(item, affiliation),
  })),
  ...(promo && { coupon: promo }),
})

/** Splits "Group: name". A plain category belongs to the app's own group. */
function categories({ category }: OrderItem, appname: string) {
  if (!category) return {}
  const colon = category.indexOf(':')
  if (colon < 0) return { item_category: category.trim(), item_category2: appname }
  // Only the first colon splits: `Golf: Pass: Gold` gives `Pass: Gold` as the category and `Golf`
  // as the second one.
  return { item_category: category.slice(colon + 1).trim(), item_category2: category.slice(0, colon).trim() }
}
