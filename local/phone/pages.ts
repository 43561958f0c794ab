import type { UpdateFacility } from '@/bridge'
import type { Answer } from './trouble'

/** Page content, by version. */
export interface PageState {
  /** The running version. Empty: the content that came with the app. */
  running: string
  /** What the update server offers. */
  published: { snapshot: string; signed: boolean } | null
  /** Downloaded versions. */
  held: string[]
}

export const newPages = (): PageState => ({ running: '', published: null, held: [] })

/** The version of the app from the store. */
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
        // A real phone restarts the app at its first screen.
        history.replaceState(null, '', '#/')
        location.reload()
      }),
  }

  /** Offers new page content. `signed: false`: with a wrong signature. */
  const publish = (snapshot: string, { signed = true } = {}) => void (state.published = { snapshot, signed })

  return { updates, publish }
}
