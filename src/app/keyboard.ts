import { readonly, ref, watch } from 'vue'
import { bridge } from '@/bridge'
import './keyboard.css'

const open = ref(false)

/** True while the on-screen keyboard is open. The body then has the class "keyboard-open". */
export const isKeyboardOpen = readonly(open)

/** Closes the keyboard by taking the focus from its field. */
export function closeKeyboard(): void {
  focusedField()?.blur()
}

/** A smaller change of height, in px, comes from the browser's address bar, not from the keyboard. */
const LEAST_HEIGHT = 120

export function listenToKeyboard(): void {
  watch(open, (now) => document.body.classList.toggle('keyboard-open', now), { flush: 'sync' })
  const { keyboard } = bridge()
  keyboard?.onShown(() => (open.value = true))
  keyboard?.onHidden(() => (open.value = false))
  if (!keyboard && matchMedia('(pointer: coarse)').matches) watchHeight()
  // Scroll to the field that has the focus: the keyboard may cover it.
  window.addEventListener('resize', showField)
  watch(open, showField, { flush: 'post' })
}

/** Browsers have no event for the keyboard. It is open when the window gets lower while a field has the focus. */
function watchHeight(): void {
  const viewport = window.visualViewport!
  let full = viewport.height
  viewport.addEventListener('resize', () => {
    if (!focusedField()) full = viewport.height
    open.value = full - viewport.height > LEAST_HEIGHT
    // Safari lays the keyboard over the page instead of shrinking the window.
    const covered = Math.max(0, window.innerHeight - viewport.height)
    document.documentElement.style.setProperty('--keyboard-cover', `${open.value ? covered : 0}px`)
  })
}

function showField(): void {
  if (open.value) focusedField()?.scrollIntoView({ block: 'nearest' })
}

function focusedField(): HTMLElement | undefined {
  const element = document.activeElement as HTMLElement | null
  return element?.matches('input, textarea, [contenteditable]') ? element : undefined
}
