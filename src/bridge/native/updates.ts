import { LiveUpdate } from '@capawesome/capacitor-live-update'
import type { UpdateFacility } from '@/bridge/types'

/** The newest content of a channel, from the game's server. */
interface Content {
  /** The version, such as "23.09.01". Versions are compared as texts. */
  snapshot: string
  /** The address of the archive with the built page. */
  url: string
  signature: string
}

/** Errors of the archive itself. Another download wouldn't help. */
const BROKEN = /signature|public key|index\.html/i

/** The plug-in downloads, checks and opens content. The game's server says which is the newest. */
export function updateFacility(): UpdateFacility {
  let server = ''
  let offered: Content | undefined
  /** The version downloaded since the start. */
  let downloaded = ''

  async function info() {
    const [{ bundleId }, { versionName }] = await Promise.all([
      LiveUpdate.getCurrentBundle(),
      LiveUpdate.getVersionName(),
    ])
    return {
      deploy_uuid: downloaded || bundleId || '',
      binary_version: withZeros(versionName),
      running: bundleId,
    }
  }

  /** The newest version that isn't older than the running one and hasn't failed to start before. */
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
        downloaded = bundleId
      } catch (reason) {
        const text = String(reason)
        // The content was already downloaded in an earlier run of the app.
        if (/already exists/i.test(text)) downloaded = bundleId
        else if (!BROKEN.test(text)) throw reason
      } finally {
        void listening.then((it) => it.remove())
      }
      return 'true'
    },
    // There is no work left here: `download` has unpacked the content, or the plug-in has refused it.
    extract: async () => (downloaded && downloaded === offered?.snapshot ? 'done' : 'false'),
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
        // The restart failed. Without this, the next launch would open the new content, even on a low battery.
        await LiveUpdate.setNextBundle({ bundleId: former })
        throw reason
      }
    },
  }
}

const isSecure = (address: string | undefined) => /^https:\/\//i.test(address ?? '')

/** Stores may shorten "23.08.23" to "23.8.23". */
const withZeros = (version: string) =>
  version
    .split('.')
    .map((part) => part.padStart(2, '0'))
    .join('.')
