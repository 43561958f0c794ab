import type { Directive } from 'vue'

/** For each list: the entry with the focus, and the entry that gets the focus if this one is removed. */
const held = new WeakMap<HTMLElement, { entry: Element; next: Element | null }>()

/** When the focused entry of a list is removed, the focus moves to its neighbor: `<ul v-keep-focus>`. */
export const vKeepFocus: Directive<HTMLElement> = {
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
