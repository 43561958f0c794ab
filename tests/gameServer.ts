import { vi } from 'vitest'
import { createRouter } from '../local/service/router'
import { routes as accountRoutes } from '../local/service/routes/account'
import { routes as gameRoutes } from '../local/service/routes/game'
import { routes as signInRoutes } from '../local/service/routes/signin'
import { setClock, createWorld } from '../local/service/world/seed'

const answer = createRouter([...signInRoutes, ...accountRoutes, ...gameRoutes])

interface Sent {
  method: string
  path: string
  fields: Record<string, string>
}

/** The stand-in game service without a network: it answers the app's requests from the world of a scene. */
export function startGameServer(scene = 'live') {
  const world = createWorld(scene)
  // Its wall clock is the device's, wherever the tests run.
  setClock(world, Date.now() - new Date().getTimezoneOffset() * 60_000)
  const sent: Sent[] = []
  /** Replies made up by a test, by the end of their path. */
  const replies: Record<string, unknown> = {}
  /** While set, replies wait for it. */
  let gate: Promise<void> | undefined

  vi.stubGlobal('fetch', async (address: string, { method, body }: { method: string; body?: string }) => {
    const { pathname, searchParams } = new URL(address)
    const params = new URLSearchParams([...searchParams, ...new URLSearchParams(body)])
    sent.push({ method, path: pathname, fields: Object.fromEntries(params) })
    const own = Object.keys(replies).find((end) => pathname.endsWith(end))
    const reply = own
      ? { status: 200, body: replies[own] }
      : answer({ method, path: pathname, params, headers: {} }, world)
    await gate
    if (!reply || reply.body instanceof Error) throw new TypeError('Failed to fetch')
    return new Response(JSON.stringify(reply.body), { status: reply.status })
  })

  /** Replies to what is asked from now on wait until the returned function is called. */
  function holdReplies(): () => void {
    let release = () => {}
    const own = new Promise<void>((done) => (release = done))
    gate = own
    return () => {
      if (gate === own) gate = undefined
      release()
    }
  }

  return { world, sent, replies, holdReplies }
}
