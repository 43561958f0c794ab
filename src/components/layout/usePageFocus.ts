import { ref, watchEffect, type Ref } from 'vue'
import { onScreen } from '@/app/screen'

const APP = 'QOR Golf'

/** What of a page scrolls it: its content, or the list inside that has taken that over. */
function scrollerOf(page: HTMLElement): HTMLElement | undefined {
  const all = [...page.querySelectorAll<HTMLElement>('ion-content, .ion-content-scroll-host')]
  const last = all.filter((element) => !element.closest('[inert], .page-aside')).at(-1)
  return last?.shadowRoot?.querySelector<HTMLElement>('.inner-scroll') ?? last
}

let takeFocus = () => {}
/** For what covers a page and leads to others: gives the focus to the page in view. */
export const focusPage = () => takeFocus()

/**
 * A page that comes gives the browser its title and takes the focus: keys scroll it at once, and a screen reader goes
 * on there. On the way back the focus returns to what had led away.
 */
export function usePageFocus(page: Ref<HTMLElement | null>, title: () => string): void {
  const isSeen = ref(false)
  let ledAway: HTMLElement | undefined

  function take(): void {
    const focused = document.activeElement
    // A tab or an entry of the menu beside the page keeps it, and so does a field that asks for it.
    if (!page.value || (focused && focused !== document.body && !focused.closest('ion-menu'))) return
    const scroller = scrollerOf(page.value)
    if (ledAway?.isConnected) ledAway.focus({ preventScroll: true })
    else if (scroller) {
      scroller.tabIndex = -1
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
      if (focused?.matches('a, button') && page.value?.contains(focused)) ledAway = focused as HTMLElement
    },
  })
  watchEffect(() => {
    if (isSeen.value) document.title = `${title()} – ${APP}`
  })
}
