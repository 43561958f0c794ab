import type { Directive } from 'vue'
import { count } from '@/app/readers'

/** Makes a bar grow within a second to so many percent of its place; it shrinks at once. */
export const vGrow: Directive<HTMLElement, number | string | undefined> = {
  mounted(bar, { value }) {
    bar.style.width = '1%'
    // Without a look at the bar the browser would never draw it small.
    void bar.offsetWidth
    grow(bar, value)
  },
  updated(bar, { value, oldValue }) {
    if (value !== oldValue) grow(bar, value)
  },
}

function grow(bar: HTMLElement, percent: number | string | undefined): void {
  // An end of the bar always shows, and so does the end of its place.
  const width = Math.min(Math.max(count(percent), 4), 99)
  bar.style.transition = width > parseFloat(bar.style.width) ? 'width 1s' : 'none'
  bar.style.width = `${width}%`
}
