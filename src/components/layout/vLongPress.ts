import type { Directive } from 'vue'

/** Milliseconds after which a press counts as long. */
const LONG = 500
/** Pixels that a finger may move during a long press. */
const STILL = 10

/**
 * Sends one event for a long press, a right click and the keyboard's menu key:
 *
 *     <a v-long-press @long-press="openMenu">
 */
export const vLongPress: Directive<HTMLElement> = {
  mounted(element) {
    let timer: ReturnType<typeof setTimeout> | undefined
    let start: Touch | undefined
    let isTold = false

    function tell() {
      clearTimeout(timer)
      // Some phones also send `contextmenu` for a long press.
      if (!isTold) element.dispatchEvent(new CustomEvent('long-press'))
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
      // Otherwise lifting the finger would tap the menu that has opened under it.
      if (isTold) event.preventDefault()
      end()
    })
    element.addEventListener('touchcancel', end)
  },
}
