import type { Directive } from 'vue'

/** For each list: the first visible entry, its position, and the element that scrolls it. */
const held = new WeakMap<HTMLElement, { scroller: Element; entry: Element; top: number }>()

const topOf = (element: Element) => element.getBoundingClientRect().top

/**
 * Keeps the visible entries in place when new ones are added above them: `<ul v-keep-place>`. At the very top of the
 * screen, new entries appear and push the others down.
 */
export const vKeepPlace: Directive<HTMLElement> = {
  // Some browsers keep the entries in place by themselves, but iPhones don't. Turn that off, or the list would scroll
  // twice as far.
  beforeMount: (list) => void (list.style.overflowAnchor = 'none'),
  beforeUpdate(list) {
    held.delete(list)
    const scroller = list.closest('ion-content')?.shadowRoot?.querySelector('.inner-scroll')
    if (!scroller?.scrollTop) return
    const top = topOf(scroller)
    const entry = [...list.querySelectorAll('li')].find((one) => one.getBoundingClientRect().bottom > top)
    if (entry) held.set(list, { scroller, entry, top: topOf(entry) })
  },
  updated(list) {
    const place = held.get(list)
    if (place?.entry.isConnected) place.scroller.scrollTop += topOf(place.entry) - place.top
  },
}
