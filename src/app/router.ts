import {
  createRouter,
  createWebHashHistory,
  type RouteLocationNormalized,
  type RouteRecordRaw,
  type Router,
} from 'vue-router'
import { frames, table } from './routes'

interface RouteFacts {
  state: string
  template: string
  tab?: string
}

declare module 'vue-router' {
  // eslint-disable-next-line @typescript-eslint/no-empty-object-type -- this is how the router takes its types
  interface RouteMeta extends Partial<RouteFacts> {}
}

export interface Screen {
  state: string
  template: string
  frame: boolean
}

/** Loads a screen's code. */
type Load = (screen: Screen) => () => Promise<unknown>

let load: Load = () => async () => undefined

/** A parameter matches one segment of the address. Only a segment between two slashes may be empty. */
const pattern = (address: string) => address.replace(/:(\w+)(?=\/)/g, ':$1([^/]*)')

/** Builds the router's records, with each screen inside its frame. */
export function records(component: Load): RouteRecordRaw[] {
  const byState = new Map<string, RouteRecordRaw>()
  const top: RouteRecordRaw[] = []
  for (const [state, address, template, tab] of table) {
    const frame = frames.has(state)
    const record = {
      path: pattern(address),
      component: component({ state, template, frame }),
      children: frame ? [] : undefined,
      meta: { state, template, tab },
    } as RouteRecordRaw
    byState.set(state, record)
    const parent = byState.get(state.slice(0, state.lastIndexOf('.')))
    if (parent) parent.children!.push(record)
    else top.push(record)
  }
  return top
}

let opened: Router | undefined

export function createAppRouter(component: Load): Router {
  load = component
  const router = (opened = createRouter({
    history: createWebHashHistory(),
    strict: true,
    sensitive: true,
    routes: [...records(component), { path: '/:rest(.*)*', redirect: '/' }],
  }))
  // A frame alone shows no screen, so treat its bare address as unknown.
  router.beforeEach((to) => (frames.has(to.meta.state ?? '') ? { path: '/', replace: true } : true))
  // Draw the page once before the new screen is built: the tapped row shows its mark at once, even on a slow phone.
  router.beforeResolve((_to, from) => (from.matched.length ? drawn() : undefined))
  followFromTheStart(router)
  return router
}

/** The router ignores and even reverts changes of the address until the first screen is open. So follow them here. */
function followFromTheStart(router: Router): void {
  const follow = () => void router.replace(location.hash.slice(1) || '/')
  addEventListener('hashchange', follow)
  const stop = () => removeEventListener('hashchange', follow)
  router.isReady().then(stop, stop)
}

/**
 * Replaces the current address. Services use this, since they have no router. Changing only the browser's address
 * would add a wrong step to the history.
 */
export function replaceAddress(address: string): void {
  window.history.replaceState(window.history.state, '', `#${address}`)
  void opened?.replace(address)
}

/**
 * Resolves when the page has been drawn. In the background browsers draw nothing, so it resolves after 100 ms there.
 */
const drawn = () =>
  new Promise<void>((done) => {
    requestAnimationFrame(() => setTimeout(done))
    setTimeout(done, 100)
  })

/** Loads a screen's code in advance, so that a tap opens it at once. */
export function prefetch(...states: string[]): void {
  for (const [state, , template] of table) {
    // If this fails, the code is loaded at the tap.
    if (states.includes(state)) load({ state, template, frame: false })().catch(() => {})
  }
}

/** The part of the address that belongs to the frame or screen at this depth. Depth 0 is the outermost frame. */
export function addressAt(route: RouteLocationNormalized, depth: number): string | undefined {
  const record = route.matched[depth]
  if (!record) return undefined
  if (depth === route.matched.length - 1) return route.path
  // A frame's pattern has as many segments as its part of the address.
  return route.path.split('/').slice(0, record.path.split('/').length).join('/')
}
