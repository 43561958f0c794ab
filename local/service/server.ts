import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http'
import { createControls } from './control/index'
import { bytes, json, NEVER, type Reply } from './envelope'
import { Faults } from './faults'
import { Log, maskedPath } from './log'
import { Malformed, read, type Request } from './request'
import { createRouter } from './router'
import { routes } from './routes/index'
import { lastResort } from './routes/pages'
import { staticFile } from './static'
import type { World } from './types'
import { spendToken } from './world/accounts'
import { now, text, WEEK } from './world/calendar'
import { createWorld } from './world/seed'

export interface Options {
  /** The game's port; blog and ads take the next one, the controls the one after. 0: any three free ones. */
  port: number
  scene: string
  seed?: number
  /** The built app, served where no address claims the path. */
  staticDir?: string
}

export interface Running {
  url: string
  blog: string
  control: string
  close: () => Promise<void>
}

/** What the three hosts share. A reset replaces the world. */
export interface Service {
  /** The game's own origin. */
  url: string
  world: World
  faults: Faults
  log: Log
}

const HOST = '127.0.0.1'

export async function startService({ port, scene, seed, staticDir }: Options): Promise<Running> {
  const service: Service = { url: '', world: createWorld(scene, seed), faults: new Faults(), log: new Log() }
  const isOutside = (path: string) => OUTSIDE.some((start) => path.startsWith(start))
  const [blogRoutes, gameRoutes] = [true, false].map((outside) =>
    createRouter(routes.filter(({ path }) => isOutside(path) === outside)),
  )
  const anyPage = createRouter(lastResort)
  const game: Answering = (request, world) =>
    gameRoutes!(request, world) ?? staticFile(request, staticDir) ?? anyPage(request, world)

  const servers = [
    createServer((incoming, response) => void respond(service, game, incoming, response)),
    createServer((incoming, response) => void respond(service, blogRoutes!, incoming, response)),
    createServer(createControls(service)),
  ]
  const first = await listen(servers, port)
  service.url = `http://${HOST}:${first}`
  return {
    url: service.url,
    blog: `http://${HOST}:${first + 1}`,
    control: `http://${HOST}:${first + 2}`,
    close: async () => void (await Promise.all(servers.map(close))),
  }
}

/** Addresses of the blog and the ad server, which must not look like the game's own to the app. */
const OUTSIDE = ['/api/', '/adx', '/banner/', '/measurement', '/offer/']

type Answering = (request: Request, world: World) => Reply | undefined

async function respond(
  service: Service,
  answering: Answering,
  incoming: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  try {
    const request = await read(incoming)
    if (request.method === 'OPTIONS') return send(response, preflight(request))

    spendToken(service.world, request.params.get('a'))
    const entry = service.log.add(`http://${request.headers.host}`, request, service.world)
    const started = performance.now()
    const answerIn = (world: World) => answering(request, world) ?? json({ error: 'Unknown address.' }, 404)
    const reply = await service.faults.answer(request, {
      answer: () => answerIn(service.world),
      weekAgo: () => answerIn(weekAgo(service.world)),
      current: text(now(service.world)),
    })
    entry.status = reply?.status ?? 0
    entry.ms = Math.round(performance.now() - started)
    if (reply) send(response, reply)
    else response.destroy()
  } catch (thrown) {
    if (thrown instanceof Malformed) return send(response, json({ error: thrown.message }, thrown.status))
    console.error(`${incoming.method} ${maskedPath((incoming.url ?? '').split('?')[0]!)} failed:`, thrown)
    send(response, json({ error: 'The service failed; its console says why.' }, 500))
  }
}

function weekAgo(world: World): World {
  const at = now(world) - WEEK
  return { ...world, clock: { wall: at, real: Date.now() }, play: { speed: 1, from: at, since: at } }
}

function preflight(request: Request): Reply {
  const headers = {
    'Access-Control-Allow-Methods': 'GET, POST',
    'Access-Control-Allow-Headers': request.headers['access-control-request-headers'] ?? '',
  }
  return { status: 204, headers, body: '' }
}

function send(response: ServerResponse, { status, headers, body }: Reply): void {
  if (status === NEVER) return
  const content = bytes(body)
  response.writeHead(status, {
    'Access-Control-Allow-Origin': '*',
    'Cache-Control': 'no-store',
    'Content-Length': content.length,
    ...headers,
  })
  response.end(content)
}

async function listen(servers: Server[], wanted: number): Promise<number> {
  for (let attempt = 1; ; attempt++) {
    const port = wanted || 20_000 + Math.floor(Math.random() * 12_000)
    try {
      for (const [index, server] of servers.entries()) await listenOn(server, port + index)
      return port
    } catch (problem) {
      await Promise.all(servers.map(close))
      if (wanted || attempt === 20) throw problem
    }
  }
}

function listenOn(server: Server, port: number): Promise<void> {
  return new Promise((done, failed) => {
    server.once('error', failed)
    server.listen(port, HOST, () => {
      server.off('error', failed)
      done()
    })
  })
}

function close(server: Server): Promise<void> {
  return new Promise((done) => {
    server.close(() => done())
    server.closeAllConnections()
  })
}
