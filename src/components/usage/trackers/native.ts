/*
 * Adapts the phone's two kinds of analytics plugin to the shared tracker interface. Both starters
 * wait for the plugin to come up, pass on the signed-in member's id if there is one, and then
 * return an object whose methods forward to that plugin. The first kind takes views and summarised
 * events, the second takes named fields.
 */
import type { EventTrackerFacility, TrackerFacility } from '@/bridge'
import { summarise } from './summarise'
import type { Tracker, TrackerFacts } from './Tracker'

export async function startTracker(
  plugin: TrackerFacility,
  { getMember, version, appname }: TrackerFacts,
): Promise<Tracker> {
  // A rejection here reaches `startTrackers`, which then turns to the page's libraries if one is
  // set up.
  await plugin.start(import.meta.env.VITE_TRACKER_PROPERTY ?? '')
  const { memberid } = getMember() ?? {}
  if (memberid) plugin.setUserId(String(memberid))
  plugin.setAppVersion(version)
  plugin.reportExceptions(true)
  return {
    setUserId: (id) => plugin.setUserId(id ?? ''),
    page: ({ address }) => plugin.trackView(address),
    screen: ({ name }) => plugin.trackView(name),
    event(name, data) {
      const { category, label, value } = summarise(name, data)
      plugin.trackEvent(category, name, label, value)
    },
    sale({ id, total, items }) {
      const [order, currency] = [String(id), 'USD']
      plugin.addTransaction({ id: order, affiliation: appname, total, currency })
      // The order id ties the item to the transaction above. `sku` comes after the spread so that
      // its text form replaces a numeric one.
      for (const item of items) plugin.addItem({ ...item, sku: String(item.sku), order, currency })
    },
    error: (message, fatal) => plugin.trackException(message, fatal),
  }
}

export async function startEventTracker(
  plugin: EventTrackerFacility,
  { getMember }: TrackerFacts,
): Promise<Tracker> {
  await plugin.enable()
  const { memberid } = getMember() ?? {}
  if (memberid) plugin.setUserId(String(memberid))
  return {
    setUserId: (id) => plugin.setUserId(id ?? ''),
    page({ parameters }) {
      if (parameters.page_title) plugin.setScreen(parameters.page_title)
      plugin.logEvent('page_view', parameters)
    },
    screen({ name, parameters }) {
      plugin.setScreen(name)
      plugin.logEvent('screen_view', { screen_name: name, ...parameters })
    },
    event: (name, data) => plugin.logEvent(name, data),
    // The phone's tracker can't record sales.
    sale: () => {},
    error: (description, fatal) => plugin.logEvent('exception', { description, fatal }),
  }
}
