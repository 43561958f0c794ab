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

/**
 * Ways in which a request can fail. "dropped": it never arrives. "lost": it is carried out, but its reply gets lost.
 * "empty": its reply is empty. "late": it gets no reply, and is carried out only when the test calls it in `late`.
 */
type Fault = 'dropped' | 'lost' | 'empty' | 'late'

/**
 * Starts the stand-in game service inside the test, without a network. `scene` decides which part of the season is
 * now.
 */
export function startGameServer(scene = 'live') {
  const world = createWorld(scene)
  // Make the server's clock show the same time as the device's, in whatever time zone the test runs.
  setClock(world, Date.now() - new Date().getTimezoneOffset() * 60_000)
  const sent: Sent[] = []
  /** Made-up replies, which a test can add. The key is the end of the request's path. */
  const replies: Record<string, unknown> = {}
  /** To let requests fail, a test sets `with`: a function that gets the path and returns the fault. */
  const trouble: { with?(path: string): Fault | undefined } = {}
  /** Carries out the requests with the fault "late". */
  const late: (() => void)[] = []
  /** Replies that the test holds back, by the end of the request's path. If several match, the last one applies. */
  const gates: { end: string; until: Promise<void> }[] = []

  vi.stubGlobal('fetch', async (address: string, { method, body }: { method: string; body?: string }) => {
    const { pathname, searchParams } = new URL(address)
    const params = new URLSearchParams([...searchParams, ...new URLSearchParams(body)])
    sent.push({ method, path: pathname, fields: Object.fromEntries(params) })
    const fault = trouble.with?.(pathname)
    if (fault === 'dropped') throw new TypeError('Failed to fetch')
    const carryOut = () => answer({ method, path: pathname, params, headers: {} }, world)
    if (fault === 'late') {
      late.push(carryOut)
      throw new TypeError('Failed to fetch')
    }
    const own = Object.keys(replies).find((end) => pathname.endsWith(end))
    const reply = own ? { status: 200, body: replies[own] } : carryOut()
    await gates.findLast(({ end }) => pathname.endsWith(end))?.until
    if (!reply || reply.body instanceof Error || fault === 'lost') throw new TypeError('Failed to fetch')
    if (fault === 'empty') return new Response('')
    return new Response(JSON.stringify(reply.body), { status: reply.status })
  })

  /** Holds back replies to requests whose path ends with `end`. Call the returned function to send them. */
  function holdReplies(end = ''): () => void {
    let release = () => {}
    const gate = { end, until: new Promise<void>((done) => (release = done)) }
    gates.push(gate)
    return () => {
      gates.splice(gates.indexOf(gate), 1)
      release()
    }
  }

  return { world, sent, replies, trouble, late, holdReplies }
}
