import type { Request } from './request'
import { memberOf } from './router'
import type { World } from './types'

export interface Entry {
  number: number
  method: string
  origin: string
  path: string
  /** The fields of the request, in the order in which they were sent. Secrets are replaced with "***". */
  params: [name: string, value: string][]
  /** Id of the member who sent the request; null if there was no valid token. */
  member: number | null
  /** The HTTP status. Null while the request waits for its reply, and 0 if the connection was closed without one. */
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

  /**
   * Empties the log. The numbers of later requests continue, so that readers who ask for all requests after a number
   * miss none.
   */
  clear(): void {
    this.entries = []
  }
}

/**
 * Replaces passwords, tokens and card data with "***". An empty value stays empty, so that the log shows that none
 * was sent.
 */
function masked(name: string, value: string): string {
  if (SECRET.test(name)) return value && '***'
  // Other fields may contain an address with a token in it. Hide only the token.
  return value.replace(/\b(a|authid|qorauth)=[^&\s]+/g, '$1=***')
}

/** Hides the member's token in the path of a request. Addresses of a team's statistics end with it. */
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
