import type { Directive } from 'vue'
import { count } from '@/app/readers'

/** Makes a bar grow to this percentage of its place, within a second. It shrinks at once. */
export const vGrow: Directive<HTMLElement, number | string | undefined> = {
  mounted(bar, { value }) {
    bar.style.width = '1%'
    // Reading the width makes the browser draw the bar at its smallest size first.
    void bar.offsetWidth
    grow(bar, value)
  },
  updated(bar, { value, oldValue }) {
    if (value !== oldValue) grow(bar, value)
  },
}

function grow(bar: HTMLElement, percent: number | string | undefined): void {
  // Keep both ends visible: neither empty nor full.
  const width = Math.min(Math.max(count(percent), 4), 99)
  bar.style.transition = width > parseFloat(bar.style.width) ? 'width 1s' : 'none'
  bar.style.width = `${width}%`
}
