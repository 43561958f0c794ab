import { generateKeyPairSync, sign } from 'node:crypto'
import { page } from '../pages/html'
import { zip } from '../pages/zip'
import { Refusal, type Answer, type Ask, type Route, type World } from '../types'

/** For each update channel, the oldest version of the app from the store that can run the newest page content. */
const LOWEST_BUILD = new Map([
  ['production', '23.08.23'],
  ['beta', '23.09.01'],
])

export const routes: Route[] = [
  { method: 'POST', path: '/deploy/channels/:channel/check-device', needs: 'open', answer: checkDevice },
  { method: 'GET', path: '/deploy/channels/:channel/latest', needs: 'open', answer: latest },
  { method: 'GET', path: '/deploy/content/:snapshot.zip', needs: 'open', answer: content },
  { method: 'GET', path: '/deploy/key.pem', needs: 'open', answer: publicKey },
]

function checkDevice({ parts, json }: Ask): Answer {
  const lowest = LOWEST_BUILD.get(parts.channel!)
  if (!lowest) throw new Refusal({ message: 'Unknown channel' })
  const { device } = (json ?? {}) as { device?: { binary_version?: string; snapshot?: string } }
  const build = device?.binary_version ?? device?.snapshot
  if (typeof build !== 'string') throw new Refusal({ message: 'No device described' })
  return { data: { compatible: build >= lowest } }
}

// ---------------------------------------------------------------- new content

/** This version of the page content has a wrong signature, so that tests can check that the app refuses it. */
const FORGED = '23.09.02'

/**
 * Returns the newest page content for installed apps. The switch "content" names its version; if it is empty, there
 * is none.
 */
function latest({ headers }: Ask, { switches: { content: snapshot } }: World): Answer {
  if (!snapshot) return {}
  const signed = snapshot === FORGED ? zip({}) : archive(snapshot)
  return {
    snapshot,
    url: `http://${headers.host}/deploy/content/${snapshot}.zip`,
    signature: sign('sha256', signed, keys().privateKey).toString('base64'),
  }
}

function content({ parts }: Ask, { switches }: World): Answer {
  if (parts.snapshot !== switches.content) return { raw: 'No such content.', type: 'text/plain', status: 404 }
  return { raw: archive(parts.snapshot!), type: 'application/zip' }
}

function archive(snapshot: string): Buffer {
  return zip({ 'index.html': page(`Version ${snapshot}`, '<p>The app would start here.</p>') })
}

let pair: ReturnType<typeof newKeys> | undefined
const newKeys = () => generateKeyPairSync('rsa', { modulusLength: 2048 })
const keys = () => (pair ??= newKeys())

/**
 * Returns the public key with which an app checks the signature of the page content. It changes whenever the service
 * starts.
 */
function publicKey(): Answer {
  return { raw: keys().publicKey.export({ type: 'spki', format: 'pem' }), type: 'text/plain' }
}
