import {
  createAnimation,
  getPlatforms,
  iosTransitionAnimation,
  mdTransitionAnimation,
  type Animation,
} from '@ionic/vue'
import type { Router } from 'vue-router'

type Direction = 'forward' | 'back' | 'none'

let lastPosition = 0
let current: Direction = 'none'
/** Addresses of this visit by their place in the history. */
let trail: string[] = []
/** Places that were opened without movement. */
const stillPlaces = new Set<number>()

/**
 * Forward or back follows the place in the history, however the address came to change. A screen opened
 * with `router.push({ path, state: { still: true } })` is there at once, and so is the one below it later.
 */
export function watchHistory(router: Router): void {
  router.afterEach((to, from) => {
    const { position = 0, still }: { position?: number; still?: boolean } = window.history.state ?? {}
    const first = from.matched.length === 0
    current = first || position === lastPosition ? 'none' : position > lastPosition ? 'forward' : 'back'
    if (current === 'forward') stillPlaces[still ? 'add' : 'delete'](position)
    const passed = [...stillPlaces].some((place) => place > position && place <= lastPosition)
    if (current === 'forward' ? still : passed) current = 'none'
    lastPosition = position
    // What the browser showed before the app counts, too.
    trail = trail.slice(0, position)
    trail[position] = to.path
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

/** Nothing moves: the member or a journey wants it so. */
export const still = () =>
  document.documentElement.dataset.animations === 'off' ||
  window.matchMedia('(prefers-reduced-motion: reduce)').matches

/** Ends the movement under way. */
let settle = () => {}

export async function slide(entering: HTMLElement, leaving: HTMLElement | undefined, way: Direction) {
  settle()
  if (way === 'none' || !leaving || still() || document.hidden) return
  const onIOS = getPlatforms().includes('ios')
  const animation = (onIOS ? iosTransitionAnimation : mdTransitionAnimation)(entering, {
    mode: onIOS ? 'ios' : 'md',
    direction: way,
    duration: duration[way],
    enteringEl: entering,
    leavingEl: leaving,
    baseEl: entering.parentElement,
  } as never)
  if (onIOS) animation.addAnimation(moveFrames(entering, leaving, way))
  entering.style.zIndex = way === 'back' ? '100' : '101'
  leaving.style.zIndex = way === 'back' ? '101' : '100'

  function end() {
    if (settle !== end) return
    settle = () => {}
    animation.stop()
    restore(entering)
    restore(leaving!)
  }
  settle = end
  await animation.play()
  end()
}

/** On iOS title bar and content move each by itself, and the bar below with them. A frame moves as a whole. */
function moveFrames(entering: HTMLElement, leaving: HTMLElement, way: Direction): Animation[] {
  const [here, right, aside] = ['translateX(0)', 'translateX(100%)', 'translateX(-33%)']
  const move = (page: HTMLElement, from: string, to: string) => {
    const isFrame = !page.querySelector(':scope > ion-header, :scope > ion-content')
    const moving = isFrame ? page : page.querySelectorAll(':scope > footer')
    return createAnimation().addElement(moving).fromTo('transform', from, to)
  }
  return way === 'forward'
    ? [move(entering, right, here), move(leaving, here, aside)]
    : [move(entering, aside, here), move(leaving, here, right)]
}

/** A movement hides the page that it takes away, and leaves its shade behind when it is cut short. */
function restore(page: HTMLElement): void {
  page.style.zIndex = page.style.display = ''
  const content = page.querySelector(':scope > ion-content')
  content?.shadowRoot?.querySelector('.transition-effect')?.removeAttribute('style')
}

// ---------------------------------------------------------------- scroll positions

const positions = new WeakMap<Element, number>()

/** What scrolls a row: its list, if that scrolls by itself, or the page or pane. */
export const scrollerOf = (row: Element): Element | null | undefined =>
  row.closest('.ion-content-scroll-host') ??
  row.closest('ion-content')?.shadowRoot?.querySelector('.inner-scroll')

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
