import type { Request } from './request'
import { memberOf } from './router'
import type { World } from './types'

export interface Entry {
  number: number
  method: string
  origin: string
  path: string
  /** In the order they were sent, secrets masked. */
  params: [name: string, value: string][]
  /** The member whose valid token was sent. */
  member: number | null
  /** HTTP status. Null while the reply is pending, 0 when the connection was closed without one. */
  status: number | null
  ms: number | null
}

const KEPT = 5000
const SECRET =
  /^(a|authid|token|auth|qorauth|password2?|oldpass|answer|passhintanswer|receipt|creditcard\w*)$/i

export class Log {
  entries: Entry[] = []
  #count = 0

  add(origin: string, request: Request, world: World): Entry {
    const entry: Entry = {
      number: ++this.#count,
      method: request.method,
      origin,
      path: maskedPath(request.path),
      params: [...request.params, ...jsonFields(request.json)].map(([name, value]) => [
        name,
        masked(name, value),
      ]),
      member: memberOf(request.params.get('a'), world)?.id ?? null,
      status: null,
      ms: null,
    }
    this.entries.push(entry)
    if (this.entries.length > KEPT) this.entries.shift()
    return entry
  }

  /** Keeps counting, so that a reader who asks for entries after number n misses none. */
  clear(): void {
    this.entries = []
  }
}

/** An empty secret stays empty, so that the log shows whether one was sent. */
function masked(name: string, value: string): string {
  if (SECRET.test(name)) return value && '***'
  // An address inside a field can also contain a token.
  return value.replace(/\b(a|authid|qorauth)=[^&\s]+/g, '$1=***')
}

/** Addresses of team statistics end with the member's token. */
export function maskedPath(path: string): string {
  return path.replace(/(\/myaccount\/[^/-]*-[^/-]*-)[^/]*/, '$1***.xml')
}

function jsonFields(json: unknown): [string, string][] {
  if (!json || typeof json !== 'object') return []
  return Object.entries(json).map(([name, value]) => [
    name,
    typeof value === 'string' ? value : JSON.stringify(value),
  ])
}
