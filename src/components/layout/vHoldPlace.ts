import type { Directive } from 'vue'

/** The entry that is read, where it stands, and what scrolls it. */
const held = new WeakMap<HTMLElement, { scroller: Element; entry: Element; top: number }>()

const topOf = (element: Element) => element.getBoundingClientRect().top

/**
 * What is put in above the entry that a member reads doesn't push it away: `<ul v-hold-place>`. At the very top of a
 * screen new entries show.
 */
export const vHoldPlace: Directive<HTMLElement> = {
  // Some browsers do it by themselves, iPhones don't.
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
