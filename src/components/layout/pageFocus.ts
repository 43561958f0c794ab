import { watchEffect, ref, type Ref } from 'vue'
import { onScreen } from '@/app/screen'

const APP = 'QOR Golf'

/** What of a page scrolls it: its content, or the list inside that has taken that over. */
function scrollerOf(page: HTMLElement): HTMLElement | undefined {
  const all = [...page.querySelectorAll<HTMLElement>('ion-content, .ion-content-scroll-host')]
  const last = all.filter((element) => !element.closest('[inert], .page-aside')).at(-1)
  return last?.shadowRoot?.querySelector<HTMLElement>('.inner-scroll') ?? last
}

/**
 * A page that comes gives the browser its title and takes the focus: keys scroll it at once, and a screen reader goes
 * on there. On the way back the focus returns to what had led away.
 */
export function usePageFocus(page: Ref<HTMLElement | null>, title: () => string): void {
  const isSeen = ref(false)
  let ledAway: HTMLElement | undefined

  onScreen({
    entering: () => (isSeen.value = true),
    shown() {
      // A tab or an entry of the menu beside the page keeps it, and so does a field that asks for it.
      if (!page.value || document.activeElement !== document.body) return
      if (ledAway?.isConnected) return ledAway.focus({ preventScroll: true })
      const scroller = scrollerOf(page.value)
      if (!scroller) return
      scroller.tabIndex = -1
      scroller.setAttribute('role', 'group')
      scroller.setAttribute('aria-label', title())
      scroller.focus({ preventScroll: true })
    },
    leaving() {
      isSeen.value = false
      const focused = document.activeElement
      ledAway =
        focused?.matches('a, button') && page.value?.contains(focused) ? (focused as HTMLElement) : undefined
    },
  })
  watchEffect(() => {
    if (isSeen.value) document.title = `${title()} – ${APP}`
  })
}
