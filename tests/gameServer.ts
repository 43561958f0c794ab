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

/** Never arrived; took effect, but the reply was lost; took effect, and the reply is empty. */
type Fault = 'dropped' | 'lost' | 'empty'

/** The stand-in game service without a network: it answers the app's requests from the world of a scene. */
export function startGameServer(scene = 'live') {
  const world = createWorld(scene)
  // Its wall clock is the device's, wherever the tests run.
  setClock(world, Date.now() - new Date().getTimezoneOffset() * 60_000)
  const sent: Sent[] = []
  /** Replies made up by a test, by the end of their path. */
  const replies: Record<string, unknown> = {}
  /** Says what goes wrong with a request, by its path. */
  const trouble: { with?(path: string): Fault | undefined } = {}
  /** What replies wait for; of several, for the newest. */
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

  /** Replies to what is asked from now on under paths with this end wait for a call of what is returned. */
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
