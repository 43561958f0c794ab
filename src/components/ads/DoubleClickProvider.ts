export interface AdSlot {
  /** The ad server's name of the unit. */
  name: string
  size: [width: number, height: number]
}

/** What start-up tells the ad module, before any screen exists. */
export const DoubleClickProvider = {
  /** By the id of the element that shows the slot. */
  slots: new Map<string, AdSlot>(),
  /** Sent with every request for an ad. */
  pageTargeting: new Map<string, unknown>(),
  /** Ask the ad server for plain pictures in place of the vendor's page script. */
  simplifiedURLTags: false,

  defineSlot(name: string, size: [number, number], id: string) {
    this.slots.set(id, { name, size })
    return this
  },
  useSimplifiedURLTags(on: boolean) {
    this.simplifiedURLTags = on
    return this
  },
  setPageTargeting(key: string, value: unknown) {
    this.pageTargeting.set(key, value)
    return this
  },
}
