import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import { createControls } from './control/index'
import { bytes, failure, NEVER, type Reply } from './envelope'
import { Faults } from './faults'
import { Log, maskedPath } from './log'
import { close, HOST, listen } from './ports'
import { Malformed, read, type Request } from './request'
import { createRouter, type Router } from './router'
import { routes } from './routes/index'
import { lastResort } from './routes/pages'
import { staticFile } from './static'
import type { Service } from './shared'
import type { World } from './types'
import { spendToken } from './world/accounts'
import { now, text, WEEK } from './world/calendar'
import { createWorld } from './world/seed'

export interface Options {
  /**
   * The first of three ports: for the game, for the blog and the ads, and for the controls. 0 takes any free ports.
   */
  port: number
  scene: string
  seed?: number
  /** The folder with the built app. The service serves its files beside the game. */
  staticDir?: string
}

export interface Running {
  url: string
  blog: string
  control: string
  close: () => Promise<void>
}

export async function startService({ port, scene, seed, staticDir }: Options): Promise<Running> {
  const service: Service = { url: '', world: createWorld(scene, seed), faults: new Faults(), log: new Log() }
  const isOutside = (path: string) => OUTSIDE.some((start) => path.startsWith(start))
  const [blogRoutes, gameRoutes] = [true, false].map((outside) =>
    createRouter(routes.filter(({ path }) => isOutside(path) === outside)),
  )
  const anyPage = createRouter(lastResort)
  const game: Host = { files: staticDir, answer: (...asked) => gameRoutes!(...asked) ?? anyPage(...asked) }
  const outside: Host = { answer: blogRoutes! }

  const servers = [
    createServer((incoming, response) => void respond(service, game, incoming, response)),
    createServer((incoming, response) => void respond(service, outside, incoming, response)),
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

/** Paths of the blog and the ad server. They have another origin than the game. */
const OUTSIDE = ['/api/', '/adx', '/adchoices/', '/banner/', '/measurement', '/offer/']

interface Host {
  answer: Router
  files?: string
}

async function respond(
  service: Service,
  host: Host,
  incoming: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  try {
    const request = await read(incoming)
    if (request.method === 'OPTIONS') return send(response, preflight(request))
    // Requests for files of the built app aren't logged.
    const file = staticFile(request, host.files)
    if (file) return send(response, file)

    const reply = await exchange(service, host, request)
    if (reply) send(response, reply)
    else response.destroy()
  } catch (thrown) {
    const fail = (error: string, status: number) => send(response, failure(error, status, service.world))
    if (thrown instanceof Malformed) return fail(thrown.message, thrown.status)
    // The client has closed the connection, so there is nobody to answer.
    if (incoming.errored) return
    console.error(`${incoming.method} ${maskedPath((incoming.url ?? '').split('?')[0]!)} failed:`, thrown)
    fail('The service failed; its console says why.', 500)
  }
}

async function exchange(service: Service, host: Host, request: Request): Promise<Reply | undefined> {
  const { world, log, faults } = service
  const entry = log.add(`http://${request.headers.host}`, request, world)
  const started = performance.now()
  spendToken(world, request.params.get('a'))
  const answerIn = (world: World) => host.answer(request, world) ?? failure('Unknown address.', 404, world)
  let status = 500
  try {
    const reply = await faults.answer(request, {
      answer: () => answerIn(world),
      weekAgo: () => answerIn(weekAgo(world)),
      current: text(now(world)),
    })
    status = reply?.status ?? 0
    return reply
  } finally {
    entry.status = status
    entry.ms = Math.round(performance.now() - started)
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
