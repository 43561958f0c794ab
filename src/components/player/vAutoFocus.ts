import type { Directive } from 'vue'

/** How long a window needs to come to rest, before the cursor may be set. */
const USUAL_WAIT = 350

/** A field with all that follows its window. */
interface Follower {
  wait: number
  stop(): void
}

const followers = new WeakMap<HTMLElement, Follower>()

/**
 * Puts the text cursor into a field once its window (`AppWindow`) has opened, after so many ms; 0 never
 * does. Takes it away, and the keyboard with it, when the window closes.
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
      // What the window still does to open must not take the cursor away again.
      timer = setTimeout(release, wait >= 300 ? wait / 2 : wait * 2)
    }, wait)
  }

  function lost(): void {
    // The field that the cursor goes to has it only after this event.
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
