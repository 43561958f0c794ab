import type { Directive } from 'vue'

/** The entry with the focus, and the one that takes its place. */
const held = new WeakMap<HTMLElement, { entry: Element; next: Element | null }>()

/** When the entry that somebody is at goes, the keyboard goes on from there: `<ul v-hold-focus>`. */
export const vHoldFocus: Directive<HTMLElement> = {
  beforeUpdate(list) {
    held.delete(list)
    const entry = list.contains(document.activeElement) && document.activeElement!.closest('li')
    if (entry) held.set(list, { entry, next: entry.nextElementSibling ?? entry.previousElementSibling })
  },
  updated(list) {
    const { entry, next } = held.get(list) ?? {}
    if (entry?.isConnected === false) {
      next?.querySelector<HTMLElement>('a, button')?.focus({ preventScroll: true })
    }
  },
}
