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

/** Fetches a screen's code. */
type Load = (screen: Screen) => () => Promise<unknown>

let load: Load = () => async () => undefined

/** A parameter is one segment; it may be empty only between two slashes. */
const pattern = (address: string) => address.replace(/:(\w+)(?=\/)/g, ':$1([^/]*)')

/** The table as the router wants it: each state inside its frame. */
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
  // A frame has no screen of its own, so its bare address is as unknown as any other.
  router.beforeEach((to) => (frames.has(to.meta.state ?? '') ? { path: '/', replace: true } : true))
  // The tap is answered first: building a screen takes a slow phone longer than a member should wait for that.
  router.beforeResolve((_to, from) => (from.matched.length ? drawn() : undefined))
  followFromTheStart(router)
  return router
}

/** The router itself hears of a changed address only once its first screen stands, and changes it back. */
function followFromTheStart(router: Router): void {
  const follow = () => void router.replace(location.hash.slice(1) || '/')
  addEventListener('hashchange', follow)
  const stop = () => removeEventListener('hashchange', follow)
  router.isReady().then(stop, stop)
}

/**
 * For services, which have no router at hand: opens an address in place of the present one. Were only the
 * page's address replaced, the router would take it for a step forward, with a way back that leads nowhere.
 */
export function replaceAddress(address: string): void {
  window.history.replaceState(window.history.state, '', `#${address}`)
  void opened?.replace(address)
}

/** Resolves once the page shows what has changed; soon also where nothing is drawn, as in the background. */
const drawn = () =>
  new Promise<void>((done) => {
    requestAnimationFrame(() => setTimeout(done))
    setTimeout(done, 100)
  })

/** Fetches a screen's code before it is asked for, so that the tap opens it at once. */
export function prefetch(...states: string[]): void {
  for (const [state, , template] of table) {
    // What doesn't come now is fetched with the tap.
    if (states.includes(state)) load({ state, template, frame: false })().catch(() => {})
  }
}

/** The address as far as the frame or screen at this depth has a say in it. */
export function addressAt(route: RouteLocationNormalized, depth: number): string | undefined {
  const record = route.matched[depth]
  if (!record) return undefined
  if (depth === route.matched.length - 1) return route.path
  // A frame's pattern has as many segments as its part of the address.
  return route.path.split('/').slice(0, record.path.split('/').length).join('/')
}
