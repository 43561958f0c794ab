import type { Directive } from 'vue'

/** How long a window needs to open, in ms. If its field got the focus earlier, the animation would jerk. */
const USUAL_WAIT = 350

/** The delay of a field, and a function that stops its timers and listeners. */
interface Follower {
  wait: number
  stop(): void
}

const followers = new WeakMap<HTMLElement, Follower>()

/**
 * Puts the focus into a field after its window (`AppWindow`) has opened. The value is the delay in ms; 0 turns this
 * off. When the window closes, the field loses the focus, so that the keyboard closes, too.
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

  /** The first text field, or a list before it from which nothing is chosen yet. */
  const first = () => element.querySelector('input, textarea, .fancy-select-trigger')
  const field = () =>
    element.matches('input, textarea') ? element : first()?.closest('input, textarea, button')
  const focus = () => (field() as HTMLElement | null)?.focus()

  function opened({ target }: Event): void {
    const { wait } = follower
    if (timer || !wait || !(target as Element).contains(element)) return
    timer = setTimeout(() => {
      guarded = true
      focus()
      // While the window opens, it may move the focus elsewhere. Watch the field for a moment, and give the focus
      // back.
      timer = setTimeout(release, wait >= 300 ? wait / 2 : wait * 2)
    }, wait)
  }

  function lost({ relatedTarget }: FocusEvent): void {
    // The member has already gone on to another field of this form.
    if (element.contains(relatedTarget as Node | null)) return release()
    // The browser moves the focus elsewhere only after this event. Wait for that, then take the focus back.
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
