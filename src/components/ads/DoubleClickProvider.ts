export type Size = [width: number, height: number]

export interface AdSlot {
  /** Id of the element that shows the slot. */
  id: string
  /** The ad server's name for the slot. */
  name: string
  size: Size
  targeting: { id: string; value: unknown }[]
  /** For the vendor's page script: the slot's size by the width of the browser window. */
  sizes: [browser: Size, slot: Size][]
}

/** Settings of the ad module, made at start-up before any screen exists. */
export const DoubleClickProvider = {
  /** In the order in which they were defined, since the ad server counts them. */
  slots: new Map<string, AdSlot>(),
  /** Sent with every ad request. */
  pageTargeting: new Map<string, unknown>(),
  enabled: true,
  /** Request plain pictures instead of using the vendor's page script. */
  simplifiedURLTags: false,
  /** Seconds between refreshes of all slots; 0 for never. */
  refreshInterval: 0,
  /** Request the ad vendor's tracking pixel before each banner. */
  trackingCookie: false,
  /** For the vendor's page script: hide empty slots, center the banners, request all banners at once. */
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
