import type { Directive } from 'vue'

const LONG = 500
/** A finger that moves so many pixels scrolls. */
const STILL = 10

/** Runs when an element is held, or asked for its menu with the mouse or a key. Its tap stays what it was. */
export const vHold: Directive<HTMLElement, () => void> = {
  mounted(element, binding) {
    let timer: ReturnType<typeof setTimeout> | undefined
    let from = { x: 0, y: 0 }
    let isHeld = false

    function hold() {
      clearTimeout(timer)
      if (isHeld) return
      isHeld = true
      operations.get(element)?.()
    }

    operations.set(element, binding.value)
    element.addEventListener('pointerdown', ({ clientX: x, clientY: y, pointerType }) => {
      clearTimeout(timer)
      isHeld = false
      from = { x, y }
      if (pointerType !== 'mouse') timer = setTimeout(hold, LONG)
    })
    element.addEventListener('pointermove', ({ clientX, clientY }) => {
      if (Math.hypot(clientX - from.x, clientY - from.y) > STILL) clearTimeout(timer)
    })
    for (const end of ['pointerup', 'pointercancel']) element.addEventListener(end, () => clearTimeout(timer))
    element.addEventListener('contextmenu', (event) => {
      event.preventDefault()
      hold()
      // A key has no beginning that would set this back.
      if (!(event as PointerEvent).pointerType) isHeld = false
    })
    // The finger that is lifted after a hold has not tapped.
    element.addEventListener(
      'click',
      (event) => {
        if (!isHeld) return
        isHeld = false
        event.preventDefault()
        event.stopPropagation()
      },
      { capture: true },
    )
  },
  updated: (element, { value }) => void operations.set(element, value),
}

const operations = new WeakMap<HTMLElement, () => void>()
