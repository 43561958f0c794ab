import { listen } from '@/app/events'
import { still } from '@/app/transitions'

/** Notices stand above the content: a member who has scrolled down to a button would miss them. Scrolls up to them. */
export function useNoticesInView(content: () => HTMLElement | null): void {
  listen('flash:message', (messages) => {
    const element = messages.length ? content() : null
    if (element?.isConnected) void element.closest('ion-content')?.scrollToTop(still() ? 0 : 200)
  })
}
