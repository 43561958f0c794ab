import type { UpdateFacility } from '@/bridge'
import type { Answer } from './trouble'

/**
 * The versions of the page content on this phone. Installed apps can load newer ones without an update from the
 * store.
 */
export interface PageState {
  /** Version of the page content that is running. Empty if it is the one that came with the app. */
  running: string
  /** The page content that the update server offers. */
  published: { snapshot: string; signed: boolean } | null
  /** Versions of the page content that the phone has downloaded. */
  held: string[]
}

export const newPages = (): PageState => ({ running: '', published: null, held: [] })

/** Version of the app that was installed from the store. */
const BUILD = '23.08.23'

export function createUpdates(state: PageState, answer: Answer) {
  const newest = () => state.held.at(-1) ?? ''

  const updates: UpdateFacility = {
    ready: () => answer('updates.ready', () => {}),
    start: () => answer('updates.start', () => {}),
    check: () =>
      answer('updates.check', () => String((state.published?.snapshot ?? '') > (state.running || BUILD))),
    download: (_id, progress) =>
      answer('updates.download', () => {
        progress(100)
        const { snapshot, signed } = state.published!
        if (signed) state.held.push(snapshot)
        return 'true'
      }),
    extract: () =>
      answer('updates.extract', () => (newest() === state.published!.snapshot ? 'done' : 'false')),
    info: () =>
      answer('updates.info', () => ({ deploy_uuid: newest() || state.running, binary_version: BUILD })),
    redirect: () =>
      answer('updates.redirect', () => {
        if (newest() <= state.running) throw new Error('No newer page to switch to.')
        state.running = newest()
        // A real phone restarts the app at its first screen, so remove the address of the current one.
        history.replaceState(null, '', '#/')
        location.reload()
      }),
  }

  /** Lets the update server offer new page content. With `signed: false`, its signature is wrong. */
  const publish = (snapshot: string, { signed = true } = {}) => void (state.published = { snapshot, signed })

  return { updates, publish }
}
