import { listen } from '@/app/events'

/** Notices stand above the content. Whoever has scrolled down to a button sees what comes of it. */
export function useNoticesInView(content: () => HTMLElement | null): void {
  listen('flash:message', (messages) => {
    const element = messages.length ? content() : null
    if (element?.isConnected) void element.closest('ion-content')?.scrollToTop(200)
  })
}
