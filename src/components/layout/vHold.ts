import type { Directive } from 'vue'

/** Phones take a press of this length for a long one. */
const LONG = 500
/** A resting finger trembles by so many pixels. */
const STILL = 10

/**
 * Tells of a long press, of a click with the right button and of the keyboard's menu key as one event:
 *
 *     <a v-hold @hold="openMenu">
 */
export const vHold: Directive<HTMLElement> = {
  mounted(element) {
    let timer: ReturnType<typeof setTimeout> | undefined
    let start: Touch | undefined
    let isTold = false

    function tell() {
      clearTimeout(timer)
      // Some phones tell of a long press by themselves.
      if (!isTold) element.dispatchEvent(new CustomEvent('hold'))
      isTold = !!start
    }

    function end() {
      clearTimeout(timer)
      start = undefined
      isTold = false
    }

    element.addEventListener('contextmenu', (event) => {
      event.preventDefault()
      tell()
    })
    element.addEventListener(
      'touchstart',
      ({ touches }) => {
        end()
        if (touches.length > 1) return
        start = touches[0]
        timer = setTimeout(tell, LONG)
      },
      { passive: true },
    )
    element.addEventListener(
      'touchmove',
      ({ touches: [now] }) => {
        const way = start && now ? Math.hypot(now.clientX - start.clientX, now.clientY - start.clientY) : 0
        if (way > STILL) clearTimeout(timer)
      },
      { passive: true },
    )
    element.addEventListener('touchend', (event) => {
      // What opened under the finger is not what it meant to tap.
      if (isTold) event.preventDefault()
      end()
    })
    element.addEventListener('touchcancel', end)
  },
}
