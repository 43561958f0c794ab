import { ref, watchEffect, type Ref } from 'vue'
import { onScreen } from '@/app/screen'

const APP = 'QOR Golf'
/** Links and buttons that can open another screen. "Back" and "Menu", at the start of the title bar, don't count. */
const LINKS = 'a, button, :not([slot="start"]) > ion-button'

/** The element that scrolls: the page's content, or a list or card inside it. */
function scrollerOf(page: HTMLElement): HTMLElement | undefined {
  const all = [...page.querySelectorAll<HTMLElement>('ion-content, .ion-content-scroll-host')]
  const last = all.filter((element) => !element.closest('[inert], .page-aside')).at(-1)
  return last?.shadowRoot?.querySelector<HTMLElement>('.inner-scroll') ?? last
}

/** Gives the focus to a link, field or button. Ionic's buttons have the real button inside. */
export const focusOn = (element: HTMLElement): void =>
  (element.shadowRoot?.querySelector<HTMLElement>('a, button') ?? element).focus({ preventScroll: true })

let takeFocus = () => {}
/**
 * Gives the focus to the page in view if no element has it. Call it after removing an element that had the focus,
 * such as a menu or a notice. An open window keeps the focus inside.
 */
export function focusPage(): void {
  const window = document.querySelector('ion-modal')
  if (!window) takeFocus()
  else if (document.activeElement === document.body) window.focus()
}

/**
 * A new page sets the browser's title and takes the focus, so that keys scroll it at once and a screen reader starts
 * there. When the member comes back to a page, the focus returns to the link or button that they had used.
 */
export function usePageFocus(page: Ref<HTMLElement | null>, title: () => string): void {
  const isSeen = ref(false)
  let ledAway: HTMLElement | undefined
  let scroller: HTMLElement | undefined

  function take(): void {
    const focused = document.activeElement
    // A tab or an entry of the menu beside the page keeps the focus, and so does a field with autofocus.
    if (!page.value || (focused && focused !== document.body && !focused.closest('ion-menu'))) return
    scroller = scrollerOf(page.value)
    if (ledAway?.isConnected) focusOn(ledAway)
    else if (scroller) {
      // Keys scroll only the element with the focus. A page without links or buttons needs one that the Tab key can
      // reach.
      scroller.tabIndex = page.value.querySelector('ion-content :is(a, button)') ? -1 : 0
      scroller.setAttribute('role', 'group')
      scroller.setAttribute('aria-label', title())
      scroller.focus({ preventScroll: true })
    }
    ledAway = undefined
  }

  onScreen({
    entering: () => (isSeen.value = true),
    shown() {
      takeFocus = take
      take()
    },
    leaving() {
      isSeen.value = false
      const focused = document.activeElement
      if (focused?.matches(LINKS) && page.value?.contains(focused)) ledAway = focused as HTMLElement
    },
  })
  watchEffect(() => {
    if (!isSeen.value) return
    document.title = `${title()} – ${APP}`
    scroller?.setAttribute('aria-label', title())
  })
}
