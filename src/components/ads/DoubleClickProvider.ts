export type Size = [width: number, height: number]

export interface AdSlot {
  /** Of the page's element that shows the slot. */
  id: string
  /** The ad server's name of the unit. */
  name: string
  size: Size
  targeting: { id: string; value: unknown }[]
  /** For the vendor's page script: which size belongs to which width of the window. */
  sizes: [browser: Size, slot: Size][]
}

/** What start-up tells the ad module, before any screen exists. */
export const DoubleClickProvider = {
  /** In the order in which they were defined: the ad server counts them. */
  slots: new Map<string, AdSlot>(),
  /** Sent with every request for an ad. */
  pageTargeting: new Map<string, unknown>(),
  enabled: true,
  /** Ask the ad server for plain pictures in place of the vendor's page script. */
  simplifiedURLTags: false,
  /** Seconds between refreshes of all slots; 0 for none. */
  refreshInterval: 0,
  /** Fetch the conversion pixel before each banner. */
  trackingCookie: false,
  /** Wishes to the vendor's page script. */
  collapses: false,
  centers: false,
  singleRequest: true,

  defineSlot(name: string, size: Size, id: string, targeting: AdSlot['targeting'] = []) {
    this.slots.set(id, { id, name, size, targeting, sizes: [] })
    return this
  },
  addSize(id: string, browser: Size, slot: Size) {
    this.slots.get(id)?.sizes.push([browser, slot])
    return this
  },
  setPageTargeting(key: string, value: unknown) {
    this.pageTargeting.set(key, value)
    return this
  },
  setEnabled(on: boolean) {
    this.enabled = on
    return this
  },
  useSimplifiedURLTags(on: boolean) {
    this.simplifiedURLTags = on
    return this
  },
  setRefreshInterval(seconds: number) {
    this.refreshInterval = seconds
    return this
  },
  setTrackingCookie(on: boolean) {
    this.trackingCookie = on
    return this
  },
  collapseEmptyDivs() {
    this.collapses = true
    return this
  },
  setCentering(on: boolean) {
    this.centers = on
    return this
  },
  setSingleRequest(on: boolean) {
    this.singleRequest = on
    return this
  },
}
