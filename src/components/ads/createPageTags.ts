/*
 * Hands the slots to the ad vendor's script through its command queue, which holds the commands
 * until the script has loaded. The first command defines all slots and switches the services on;
 * later ones display or refresh single slots. `known` links slot ids to the vendor's objects, and
 * `displayed` remembers which slots were already shown. Results come back through the `rendered`
 * callback.
 */
import { useSettingsService } from '@/app/settings/SettingsService'
import { DoubleClickProvider, type AdSlot, type Size } from './DoubleClickProvider'

interface VendorSlot {
  getSlotElementId(): string
  addService(service: PublisherAds): VendorSlot
  defineSizeMapping(sizes: unknown): VendorSlot
  setTargeting(key: string, value: string): VendorSlot
}

interface PublisherAds {
  setTargeting(key: string, value: string): void
  collapseEmptyDivs(): void
  setCentering(on: boolean): void
  enableSingleRequest(): void
  refresh(slots?: VendorSlot[]): void
  addEventListener(
    name: 'slotRenderEnded',
    listener: (event: { slot: VendorSlot; isEmpty: boolean }) => void,
  ): void
}

/** The ad vendor's page script. Until it has loaded, only `cmd` exists. */
interface Vendor {
  cmd: { push(command: () => void): void }
  defineSlot(name: string, size: Size, id: string): VendorSlot | null
  sizeMapping(): { addSize(browser: Size, slot: Size): void; build(): unknown }
  pubads(): PublisherAds
  enableServices(): void
  display(id: string): void
}

/**
 * The file is a module, so Window can only be extended inside `declare global`.
 */
declare global {
  interface Window {
    googletag?: Partial<Vendor>
  }
}

/** Banners in a browser: the vendor's script draws them into the slots' elements. */
export function createPageTags(rendered: (id: string, isFilled: boolean) => void) {
  // The flags in `wishes` are copied now, so later changes to them have no effect. The two maps
  // are shared and read when the first command runs.
  const { slots, pageTargeting, ...wishes } = DoubleClickProvider
  const { ngDfpUrl, source } = useSettingsService()
  const vendor = (window.googletag ??= {}) as Vendor
  vendor.cmd ??= []
  const known = new Map<string, VendorSlot>()
  const displayed = new Set<string>()

  function define({ id, name, size, sizes, targeting }: AdSlot): void {
    const slot = vendor.defineSlot(name, size, id)?.addService(vendor.pubads())
    // A slot that the vendor refuses stays out of `known`, and refreshes skip it.
    if (!slot) return
    known.set(id, slot)
    if (sizes.length) {
      const mapping = vendor.sizeMapping()
      for (const pair of sizes) mapping.addSize(...pair)
      slot.defineSizeMapping(mapping.build())
    }
    for (const pair of targeting) slot.setTargeting(pair.id, String(pair.value))
  }

  // This command has to be queued first, since display and refresh rely on the slots it defines.
  // The listener is also in place before any display command runs.
  vendor.cmd.push(() => {
    for (const slot of slots.values()) define(slot)
    const ads = vendor.pubads()
    for (const [key, value] of [...pageTargeting, ['source', source] as const]) {
      ads.setTargeting(key, String(value))
    }
    if (wishes.collapses) ads.collapseEmptyDivs()
    if (wishes.centers) ads.setCentering(true)
    if (wishes.singleRequest) ads.enableSingleRequest()
    vendor.enableServices()
    ads.addEventListener('slotRenderEnded', ({ slot, isEmpty }) =>
      rendered(slot.getSlotElementId(), !isEmpty),
    )
  })
  document.head.append(Object.assign(document.createElement('script'), { async: true, src: ngDfpUrl }))

  function refresh(wanted: AdSlot[]): void {
    vendor.cmd.push(() => {
      // The lookup happens inside the command because `known` is still empty until the first
      // command has run.
      const there = wanted.map(({ id }) => known.get(id)).filter((slot) => slot !== undefined)
      if (there.length) vendor.pubads().refresh(there)
    })
  }

  return {
    /** A slot can be displayed only once. On another screen it has to be refreshed instead. */
    show(slot: AdSlot): void {
      if (displayed.has(slot.id)) return refresh([slot])
      // The slot is marked at once, not when the command runs, so two calls before the script
      // loads queue one display and one refresh.
      displayed.add(slot.id)
      vendor.cmd.push(() => vendor.display(slot.id))
    },
    refresh,
  }
}
