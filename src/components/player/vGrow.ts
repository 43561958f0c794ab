import type { Directive } from 'vue'
import { count } from '@/app/readers'

/**
 * Lets a bar grow to this percentage of its width within a second. If the value gets smaller, the bar shrinks at
 * once.
 */
export const vGrow: Directive<HTMLElement, number | string | undefined> = {
  mounted(bar, { value }) {
    bar.style.width = '1%'
    // Read the width so that the browser first draws the bar at its smallest size. Otherwise it wouldn't be animated.
    void bar.offsetWidth
    grow(bar, value)
  },
  updated(bar, { value, oldValue }) {
    if (value !== oldValue) grow(bar, value)
  },
}

function grow(bar: HTMLElement, percent: number | string | undefined): void {
  // Keep the bar between 4 and 99 percent, so that both of its ends are visible.
  const width = Math.min(Math.max(count(percent), 4), 99)
  bar.style.transition = width > parseFloat(bar.style.width) ? 'width 1s' : 'none'
  bar.style.width = `${width}%`
}
