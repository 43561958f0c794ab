import { LiveUpdate } from '@capawesome/capacitor-live-update'
import type { UpdateFacility } from '@/bridge/types'

/** What the game's server offers to a channel. */
interface Content {
  /** "23.09.01": versions are compared as texts. */
  snapshot: string
  /** The built page in an archive. */
  url: string
  signature: string
}

/** Archives that stay as they are, however often they are fetched. */
const USELESS = /signature|public key|index\.html/i

/** The plug-in fetches, checks and switches pages; which one is the newest, the game's own server says. */
export function updateFacility(): UpdateFacility {
  let server = ''
  let offered: Content | undefined
  /** Fetched and checked in this run. */
  let fetched = ''

  async function info() {
    const [{ bundleId }, { versionName }] = await Promise.all([
      LiveUpdate.getCurrentBundle(),
      LiveUpdate.getVersionName(),
    ])
    return { deploy_uuid: fetched || bundleId || '', binary_version: filled(versionName), running: bundleId }
  }

  /** A page that had to be taken back once is never offered again. */
  async function newer(snapshots: string[]): Promise<string | undefined> {
    const { running, binary_version } = await info()
    const { bundleIds: blocked } = await LiveUpdate.getBlockedBundles()
    return snapshots
      .filter((snapshot) => snapshot > (running ?? binary_version) && !blocked.includes(snapshot))
      .sort()
      .at(-1)
  }

  return {
    async ready() {
      await LiveUpdate.ready()
      const { running, binary_version } = await info()
      const { bundleIds } = await LiveUpdate.getDownloadedBundles()
      for (const bundleId of bundleIds) {
        if (bundleId < (running ?? binary_version)) await LiveUpdate.deleteBundle({ bundleId })
      }
    },
    async start(_id, host) {
      server = host
    },
    async check(_id, channel) {
      const address = `${server}/deploy/channels/${encodeURIComponent(channel)}/latest`
      if (!isSecure(address)) return 'false'
      const reply = await fetch(address, { cache: 'no-store', credentials: 'omit' })
      if (!reply.ok) throw new Error(`Status ${reply.status}`)
      const { snapshot, url, signature } = ((await reply.json()) ?? {}) as Partial<Content>
      const isOffer = /^\d\d\.\d\d\.\d\d$/.test(snapshot ?? '') && isSecure(url) && signature
      offered =
        isOffer && (await newer([snapshot!])) ? { snapshot: snapshot!, url: url!, signature } : undefined
      return String(!!offered)
    },
    async download(_id, progress) {
      if (!offered) return 'false'
      const { snapshot: bundleId, url, signature } = offered
      const listening = LiveUpdate.addListener('downloadBundleProgress', (event) =>
        progress(Math.round(event.progress * 100)),
      )
      try {
        await LiveUpdate.downloadBundle({ bundleId, url, signature })
        fetched = bundleId
      } catch (reason) {
        const text = String(reason)
        // The app ended before it could take note.
        if (/already exists/i.test(text)) fetched = bundleId
        else if (!USELESS.test(text)) throw reason
      } finally {
        void listening.then((it) => it.remove())
      }
      return 'true'
    },
    // The plug-in has unpacked it already, or refused to.
    extract: async () => (fetched && fetched === offered?.snapshot ? 'done' : 'false'),
    async info() {
      const { deploy_uuid, binary_version } = await info()
      return { deploy_uuid, binary_version }
    },
    async redirect() {
      const { bundleIds } = await LiveUpdate.getDownloadedBundles()
      const bundleId = await newer(bundleIds)
      if (!bundleId) throw new Error('No newer page to switch to.')
      const { bundleId: former } = await LiveUpdate.getCurrentBundle()
      await LiveUpdate.setNextBundle({ bundleId })
      try {
        await LiveUpdate.reload()
      } catch (reason) {
        // Else it would begin with the next start, whatever the battery says then.
        await LiveUpdate.setNextBundle({ bundleId: former })
        throw reason
      }
    },
  }
}

const isSecure = (address: string | undefined) => /^https:\/\//i.test(address ?? '')

/** "23.8.23", as the stores like it, is "23.08.23" to the game. */
const filled = (version: string) =>
  version
    .split('.')
    .map((part) => part.padStart(2, '0'))
    .join('.')
