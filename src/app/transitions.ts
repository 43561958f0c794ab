import { getPlatforms, iosTransitionAnimation, mdTransitionAnimation } from '@ionic/vue'
import type { Router } from 'vue-router'

export type Direction = 'forward' | 'back' | 'none'

let lastPosition = 0
let current: Direction = 'none'
/** Addresses of this visit by their place in the history. */
let trail: string[] = []

/**
 * Forward or back follows the place in the history, however the address came to change. A screen opened
 * with `router.push({ path, state: { still: true } })` is there at once.
 */
export function watchHistory(router: Router): void {
  router.afterEach((to, from) => {
    const { position = 0, still }: { position?: number; still?: boolean } = window.history.state ?? {}
    const first = from.matched.length === 0
    current = first || position === lastPosition ? 'none' : position > lastPosition ? 'forward' : 'back'
    if (still && current === 'forward') current = 'none'
    lastPosition = position
    trail = [...trail.slice(0, position), to.path]
  })
}

/** How many steps back the address was shown last; 0 when it wasn't. */
export function stepsBackTo(address: string): number {
  const place = trail.lastIndexOf(address, lastPosition - 1)
  return lastPosition > 0 && place >= 0 ? lastPosition - place : 0
}

export const direction = () => current

/** Half of the platforms' own time: it feels quicker and loses nothing. */
const duration = { forward: 280, back: 200 }

const still = () =>
  document.documentElement.dataset.animations === 'off' ||
  window.matchMedia('(prefers-reduced-motion: reduce)').matches

export async function slide(entering: Element, leaving: Element | undefined, way: Direction): Promise<void> {
  if (way === 'none' || !leaving || still() || document.hidden) return
  const [enteringEl, leavingEl] = [entering as HTMLElement, leaving as HTMLElement]
  enteringEl.style.zIndex = way === 'back' ? '100' : '101'
  leavingEl.style.zIndex = way === 'back' ? '101' : '100'
  const build = getPlatforms().includes('ios') ? iosTransitionAnimation : mdTransitionAnimation
  const animation = build(enteringEl, {
    mode: getPlatforms().includes('ios') ? 'ios' : 'md',
    direction: way,
    duration: duration[way],
    enteringEl,
    leavingEl,
    baseEl: enteringEl.parentElement,
  } as never)
  await animation.play()
  animation.destroy()
  enteringEl.style.zIndex = leavingEl.style.zIndex = ''
}

// ---------------------------------------------------------------- scroll positions

const positions = new WeakMap<Element, number>()

/** What scrolls within a screen: the content's inner part, and lists that scroll by themselves. */
function* scrollers(page: Element): Generator<Element> {
  for (const content of page.querySelectorAll('ion-content')) {
    const inner = content.shadowRoot?.querySelector('.inner-scroll')
    if (inner) yield inner
  }
  yield* page.querySelectorAll('.ion-content-scroll-host')
}

/** An element that is taken out of the page forgets how far it was scrolled. */
export function keepScroll(page: Element): void {
  for (const scroller of scrollers(page)) positions.set(scroller, scroller.scrollTop)
}

export function restoreScroll(page: Element): void {
  for (const scroller of scrollers(page)) {
    const position = positions.get(scroller)
    if (position) scroller.scrollTop = position
  }
}
