import { listen } from '@/app/events'
import { reducesMotion } from '@/app/transitions'

/**
 * Scrolls up when a notice appears. Notices stand at the top, and a member who has scrolled down to a button would
 * miss them.
 */
export function useNoticesInView(content: () => HTMLElement | null): void {
  listen('flash:message', (messages) => {
    const element = messages.length ? content() : null
    if (element?.isConnected) void element.closest('ion-content')?.scrollToTop(reducesMotion() ? 0 : 200)
  })
}
