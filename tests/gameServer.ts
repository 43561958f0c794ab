import { vi } from 'vitest'
import { createRouter } from '../local/service/router'
import { routes } from '../local/service/routes'
import { setClock, createWorld } from '../local/service/world/seed'

const answer = createRouter(routes)

interface Sent {
  method: string
  path: string
  fields: Record<string, string>
}

/** The request never arrived, or it took effect and the reply was lost or empty. */
type Fault = 'dropped' | 'lost' | 'empty'

/** The stand-in game service without a network, with the season of a scene. */
export function startGameServer(scene = 'live') {
  const world = createWorld(scene)
  // Use the device's time as the server's clock, wherever the tests run.
  setClock(world, Date.now() - new Date().getTimezoneOffset() * 60_000)
  const sent: Sent[] = []
  /** Replies made up by a test, by the end of their path. */
  const replies: Record<string, unknown> = {}
  /** Set by a test to make requests fail, by their path. */
  const trouble: { with?(path: string): Fault | undefined } = {}
  /** Replies that a test holds back, by the end of their path. The newest entry counts. */
  const gates: { end: string; until: Promise<void> }[] = []

  vi.stubGlobal('fetch', async (address: string, { method, body }: { method: string; body?: string }) => {
    const { pathname, searchParams } = new URL(address)
    const params = new URLSearchParams([...searchParams, ...new URLSearchParams(body)])
    sent.push({ method, path: pathname, fields: Object.fromEntries(params) })
    const fault = trouble.with?.(pathname)
    if (fault === 'dropped') throw new TypeError('Failed to fetch')
    const own = Object.keys(replies).find((end) => pathname.endsWith(end))
    const reply = own
      ? { status: 200, body: replies[own] }
      : answer({ method, path: pathname, params, headers: {} }, world)
    await gates.findLast(({ end }) => pathname.endsWith(end))?.until
    if (!reply || reply.body instanceof Error || fault === 'lost') throw new TypeError('Failed to fetch')
    if (fault === 'empty') return new Response('')
    return new Response(JSON.stringify(reply.body), { status: reply.status })
  })

  /** From now on, holds back replies whose path ends like this, until the returned function is called. */
  function holdReplies(end = ''): () => void {
    let release = () => {}
    const gate = { end, until: new Promise<void>((done) => (release = done)) }
    gates.push(gate)
    return () => {
      gates.splice(gates.indexOf(gate), 1)
      release()
    }
  }

  return { world, sent, replies, trouble, holdReplies }
}
