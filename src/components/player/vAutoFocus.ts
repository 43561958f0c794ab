import type { Directive } from 'vue'

/** ms that a window needs to open. Focusing a field earlier would disturb the animation. */
const USUAL_WAIT = 350

/** A field with its timers and listeners. */
interface Follower {
  wait: number
  stop(): void
}

const followers = new WeakMap<HTMLElement, Follower>()

/**
 * Focuses a field after its window (`AppWindow`) has opened. The value is the delay in ms; 0 turns it off. When the
 * window closes, the field loses the focus, which also closes the keyboard.
 */
export const vAutoFocus: Directive<HTMLElement, number | undefined> = {
  mounted: (element, { value }) => void followers.set(element, follow(element, value)),
  updated: (element, { value }) => void (followers.get(element)!.wait = value ?? USUAL_WAIT),
  beforeUnmount: (element) => followers.get(element)?.stop(),
}

function follow(element: HTMLElement, wait = USUAL_WAIT): Follower {
  const follower = { wait, stop }
  let timer: ReturnType<typeof setTimeout> | undefined
  let guarded = false

  const field = () =>
    element.matches('input, textarea') ? element : element.querySelector('input, textarea')
  const focus = () => (field() as HTMLElement | null)?.focus()

  function opened({ target }: Event): void {
    const { wait } = follower
    if (timer || !wait || !(target as Element).contains(element)) return
    timer = setTimeout(() => {
      guarded = true
      focus()
      // While the window is still opening, it may take the focus away. Take it back.
      timer = setTimeout(release, wait >= 300 ? wait / 2 : wait * 2)
    }, wait)
  }

  function lost(): void {
    // The next element gets the focus only after this event.
    if (guarded) setTimeout(() => guarded && focus())
  }

  function release(): void {
    clearTimeout(timer)
    timer = undefined
    guarded = false
  }

  function closing({ target }: Event): void {
    if (!(target as Element).contains(element)) return
    release()
    ;(field() as HTMLElement | null)?.blur()
  }

  document.addEventListener('ionModalDidPresent', opened)
  document.addEventListener('ionModalWillDismiss', closing)
  element.addEventListener('focusout', lost)

  function stop(): void {
    release()
    document.removeEventListener('ionModalDidPresent', opened)
    document.removeEventListener('ionModalWillDismiss', closing)
  }

  return follower
}
