import {
  createAnimation,
  getPlatforms,
  iosTransitionAnimation,
  mdTransitionAnimation,
  type Animation,
} from '@ionic/vue'
import { isNavigationFailure, NavigationFailureType, type Router } from 'vue-router'
import { broadcast } from './events'

type Direction = 'forward' | 'back' | 'none'

let lastPosition = 0
let current: Direction = 'none'
/** The addresses that were opened in this visit. The index is the position in the browser's history. */
let trail: string[] = []
/** Positions in the browser's history whose screens were opened without a transition. */
const stillPlaces = new Set<number>()

/**
 * Finds out whether an address change goes forward or back, by its position in the history. A screen opened with
 * `router.push({ path, state: { still: true } })` appears without a transition, both now and on the way back.
 */
export function watchHistory(router: Router): void {
  router.afterEach((to, from, failure) => {
    if (failure) return isNavigationFailure(failure, NavigationFailureType.aborted) && stayInPlace(router)
    const { position = 0, still }: { position?: number; still?: boolean } = window.history.state ?? {}
    const first = from.matched.length === 0
    current = first || position === lastPosition ? 'none' : position > lastPosition ? 'forward' : 'back'
    if (current === 'forward') stillPlaces[still ? 'add' : 'delete'](position)
    const passed = [...stillPlaces].some((place) => place > position && place <= lastPosition)
    if (current === 'forward' ? still : passed) current = 'none'
    lastPosition = position
    // Fill the positions before the app's first page, so that the index stays the position in the history.
    trail = trail.slice(0, position)
    trail[position] = to.path
    if (to.path !== from.path) broadcast('screen:changed')
  })
}

/**
 * Runs when the member wanted to leave a screen and then stayed. The router takes back only the last step of the history.
 * If the member has pressed "Back" twice, take back the other one, too.
 */
function stayInPlace(router: Router): void {
  const position = () => window.history.state?.position ?? lastPosition
  // Without a step back, the router has nothing to take back, and no event would come.
  if (position() === lastPosition) return
  const goOn = () =>
    position() !== lastPosition && router.options.history.go(lastPosition - position(), false)
  addEventListener('popstate', goOn, { once: true })
}

/** How many steps back in the history this address was last shown; 0 if it wasn't. */
export function stepsBackTo(address: string): number {
  const place = trail.lastIndexOf(address, lastPosition - 1)
  return lastPosition > 0 && place >= 0 ? lastPosition - place : 0
}

/**
 * Removes the screens of a finished task from the browser's history, and puts `home` in their place. Call it before
 * opening the next screen. The current screen stays visible meanwhile.
 */
export async function forgetSteps(
  router: Router,
  isStep: (path: string) => boolean,
  home: string,
): Promise<void> {
  let place = lastPosition
  while (isStep(trail[place] ?? '')) place--
  if (place === lastPosition) return
  if (trail[place] !== home) place++
  const { history } = router.options
  if (place < lastPosition) {
    const moved = new Promise((done) => addEventListener('popstate', done, { once: true }))
    // `false` keeps the router from following, so none of these screens shows on the way.
    history.go(place - lastPosition, false)
    await moved
  }
  history.replace(home)
  trail = [...trail.slice(0, place), home]
  lastPosition = place
}

export const direction = () => current

/** Durations in ms, about half of the platforms' own, so that the app feels quicker. */
const duration = { forward: 280, back: 200 }

/** True if the member prefers reduced motion, or during tests. */
export const reducesMotion = () =>
  document.documentElement.dataset.animations === 'off' ||
  window.matchMedia('(prefers-reduced-motion: reduce)').matches

/** Ends the running transition at once. */
let settle = () => {}
let newest: HTMLElement | undefined

export async function slide(entering: HTMLElement, leaving: HTMLElement | undefined, way: Direction) {
  settle()
  newest = entering
  if (leaving) ignoreDoubleTap(entering.parentElement!)
  if (way === 'none' || !leaving || reducesMotion() || document.hidden) return
  const onIOS = getPlatforms().includes('ios')
  if (onIOS && way === 'forward') {
    // A new title bar has no background until the next frame. Keep the page hidden until then, or the bar would cover
    // the old title and look empty for a moment.
    entering.classList.add('ion-page-invisible')
    await new Promise(requestAnimationFrame)
    entering.classList.remove('ion-page-invisible')
    if (newest !== entering) return
  }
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

/**
 * The new screen would get the second tap of a double tap on a link or on "Back", so a cover takes it. Switching off
 * `pointer-events` instead would make the browser compute the style of every element anew, twice at each tap.
 */
function ignoreDoubleTap(area: HTMLElement): void {
  const cover = area.appendChild(document.createElement('div'))
  cover.className = 'tap-cover'
  setTimeout(() => cover.remove(), duration.back)
}

/** On iOS the title bar, content and footer move separately. The frame around them moves as one piece. */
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

/** Ionic hides the page that it removes, and leaves its shadow behind if the transition is interrupted. Undo both. */
function restore(page: HTMLElement): void {
  page.style.zIndex = page.style.display = ''
  const content = page.querySelector(':scope > ion-content')
  content?.shadowRoot?.querySelector('.transition-effect')?.removeAttribute('style')
}

// ---------------------------------------------------------------- scroll positions

const positions = new WeakMap<Element, number>()

/**
 * The element that scrolls when this row is moved: a list with its own scroll bar, otherwise the page or side pane.
 */
export const scrollerOf = (row: Element): Element | null | undefined =>
  row.closest('.ion-content-scroll-host') ??
  row.closest('ion-content')?.shadowRoot?.querySelector('.inner-scroll')

/** All elements of a screen that scroll: the content itself, and lists with their own scroll bar. */
function* scrollers(page: Element): Generator<Element> {
  for (const content of page.querySelectorAll('ion-content')) {
    const inner = content.shadowRoot?.querySelector('.inner-scroll')
    if (inner) yield inner
  }
  yield* page.querySelectorAll('.ion-content-scroll-host')
}

/** Remembers the scroll positions of a screen, since elements lose them when they leave the page. */
export function keepScroll(page: Element): void {
  for (const scroller of scrollers(page)) positions.set(scroller, scroller.scrollTop)
}

export function restoreScroll(page: Element): void {
  for (const scroller of scrollers(page)) {
    const position = positions.get(scroller)
    if (position) scroller.scrollTop = position
  }
}
