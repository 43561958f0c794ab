import { readonly, ref, watch } from 'vue'
import { bridge } from '@/bridge'
import './keyboard.css'

const open = ref(false)

/** The on-screen keyboard takes its part of the page; the body then has the class "keyboard-open". */
export const isKeyboardOpen = readonly(open)

/** The keyboard goes with the text cursor. */
export function closeKeyboard(): void {
  focusedField()?.blur()
}

/** A browser's own bars take less when they come and go. */
const LEAST_HEIGHT = 120

export function listenToKeyboard(): void {
  watch(open, (now) => document.body.classList.toggle('keyboard-open', now), { flush: 'sync' })
  const { keyboard } = bridge()
  keyboard?.onShown(() => (open.value = true))
  keyboard?.onHidden(() => (open.value = false))
  if (!keyboard && matchMedia('(pointer: coarse)').matches) watchHeight()
  // The field was in view before the keyboard took its place.
  window.addEventListener('resize', showField)
  watch(open, showField, { flush: 'post' })
}

/** A browser doesn't tell of its keyboard: the page only gets lower while somebody types. */
function watchHeight(): void {
  const viewport = window.visualViewport!
  let full = viewport.height
  viewport.addEventListener('resize', () => {
    if (!focusedField()) full = viewport.height
    open.value = full - viewport.height > LEAST_HEIGHT
    // Safari lays the keyboard over the page and doesn't shorten it.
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
