import { readFileSync } from 'node:fs'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { Malformed, read, type Request } from '../request'
import { takePushes } from '../routes/push'
import type { Service } from '../shared'
import * as commands from './commands'
import { Problem, type Input } from './commands'
import { member, team } from './edit'
import { publish, push } from './publish'
import { outbox, state } from './state'

const FILES: Record<string, string> = {
  '/': 'page.html',
  '/page.js': 'page.js',
  '/page.css': 'page.css',
}
const TYPES: Record<string, string> = { html: 'text/html', js: 'text/javascript', css: 'text/css' }

/** The commands that change something. Each one replies with the new state of the game. */
const changes: Record<string, (service: Service, input: Input) => void> = {
  'POST /reset': commands.reset,
  'POST /scene': commands.scene,
  'POST /play': commands.play,
  'POST /clock': commands.clock,
  'POST /member': member,
  'POST /team': team,
  'POST /token': commands.token,
  'POST /publish': publish,
  'POST /push': push,
  'POST /fault': commands.addFault,
  'DELETE /fault': commands.clearFaults,
  'DELETE /log': ({ log }) => log.clear(),
}

const questions: Record<string, (service: Service, params: URLSearchParams) => unknown> = {
  'GET /state': state,
  'GET /log': ({ log }, params) => log.entries.filter(({ number }) => number > Number(params.get('after'))),
  'GET /outbox': outbox,
  'GET /push': ({ world }, params) => takePushes(world, params.get('to')),
}

/**
 * The web page and the commands that control the service. They have a port of their own and accept only JSON, so that
 * other web sites can neither read replies nor send commands.
 */
export function createControls(service: Service) {
  return async (incoming: IncomingMessage, response: ServerResponse): Promise<void> => {
    const send = (status: number, type: string, body: string | Buffer) => {
      response.writeHead(status, { 'Content-Type': `${type}; charset=utf-8`, 'Cache-Control': 'no-store' })
      response.end(body)
    }
    const sendJson = (body: unknown, status = 200) => send(status, 'application/json', JSON.stringify(body))
    try {
      const request = await read(incoming)
      const file = request.method === 'GET' && FILES[request.path]
      if (file) return send(200, TYPES[file.split('.')[1]!]!, readFileSync(new URL(file, import.meta.url)))
      sendJson(answer(service, request))
    } catch (thrown) {
      if (thrown instanceof Problem) return sendJson({ problem: thrown.message }, 400)
      if (thrown instanceof Malformed) return sendJson({ problem: thrown.message }, thrown.status)
      console.error('A command failed:', thrown)
      sendJson({ problem: 'The service failed; its console says why.' }, 500)
    }
  }
}

function answer(service: Service, { method, path, params, json, headers }: Request): unknown {
  const name = `${method} ${path}`
  const question = questions[name]
  if (question) return question(service, params)
  const change = changes[name]
  if (!change) throw new Malformed(404, 'unknown command')
  if (method === 'POST' && !headers['content-type']?.startsWith('application/json')) {
    throw new Malformed(415, 'commands are JSON')
  }
  if (json !== undefined && (typeof json !== 'object' || json === null || Array.isArray(json))) {
    throw new Problem('a command is a record')
  }
  change(service, (json ?? {}) as Input)
  return state(service)
}
