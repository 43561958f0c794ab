import { damages, isRecord } from './damage'
import { json, type Reply } from './envelope'
import type { Request } from './request'

export const KINDS = ['delay', 'hold', 'reorder', 'drop', 'lost', 'stale', ...Object.keys(damages)]

export interface Fault {
  id: number
  /**
   * The beginning of the path of requests that get the fault, or a pattern with "*". With a "?", it is also compared
   * with the fields, as in "/javascript/livestats.cgi?*event=*".
   */
  path: string
  method?: string
  kind: string
  value?: unknown
  /** To how many more requests the fault applies. Null: to all, until somebody ends the fault. */
  times: number | null
  /** True if the request is carried out all the same, and only its reply is bad. */
  beside?: boolean
}

export interface Source {
  answer: () => Reply
  /** Returns the reply that the same request would have got a week ago. */
  weekAgo: () => Reply
  /**
   * The server's current time. The app sets its clock by it, so even repeated old replies must have the right one.
   */
  current: string
}

/** These faults prevent the request from being carried out, unless `beside` is true. */
const BLOCKING = ['drop', 'status', 'empty', 'error']

export class Faults {
  list: Fault[] = []
  #count = 0
  /** Replies that a fault holds back. `release` sends them. */
  #kept: { fault: Fault; release: () => void }[] = []
  #last = new Map<string, Reply>()

  add(fault: Omit<Fault, 'id'>): Fault {
    const added = { ...fault, id: ++this.#count }
    this.list.push(added)
    return added
  }

  /** Ends the chosen faults, and sends the replies that they hold back. */
  clear(chosen: (fault: Fault) => boolean = () => true): void {
    this.list = this.list.filter((fault) => !chosen(fault))
    const [leaving, staying] = [true, false].map((goes) =>
      this.#kept.filter(({ fault }) => chosen(fault) === goes),
    )
    this.#kept = staying!
    for (const { release } of leaving!) release()
  }

  /**
   * Answers a request. Faults may change or delay the reply. Returns `undefined` if the connection must be closed
   * without a reply.
   */
  async answer(request: Request, source: Source): Promise<Reply | undefined> {
    const hits = this.#hits(request)
    const kinds = hits.map((fault) => fault.kind)
    const blocked = hits.some((fault) => BLOCKING.includes(fault.kind) && !fault.beside)
    const stale = hits.find((fault) => fault.kind === 'stale')

    let reply = blocked
      ? json({ current: source.current })
      : stale
        ? this.#stale(request, source, stale)
        : source.answer()
    if (!hits.length) this.#remember(request, reply)
    for (const { kind, value } of hits) reply = damages[kind as keyof typeof damages]?.(reply, value) ?? reply

    for (const fault of hits) await this.#wait(fault)
    return kinds.includes('drop') || kinds.includes('lost') ? undefined : reply
  }

  #hits(request: Request): Fault[] {
    const hits = this.list.filter((fault) => matches(fault, request))
    for (const fault of hits) if (fault.times !== null) fault.times--
    this.list = this.list.filter((fault) => fault.times !== 0)
    return hits
  }

  async #wait(fault: Fault): Promise<void> {
    if (fault.kind === 'delay') await new Promise((done) => setTimeout(done, Number(fault.value)).unref())
    if (fault.kind === 'hold') await this.#keep(fault)
    if (fault.kind === 'reorder') {
      const first = this.#kept.find((kept) => kept.fault === fault)
      if (!first) return this.#keep(fault)
      this.#kept = this.#kept.filter((kept) => kept !== first)
      // Send the first reply a moment after the second, so that the app gets them in reverse order.
      setTimeout(first.release, 30)
    }
  }

  #keep(fault: Fault): Promise<void> {
    return new Promise((release) => this.#kept.push({ fault, release }))
  }

  #stale(request: Request, source: Source, { value }: Fault): Reply {
    const last = this.#last.get(key(request))
    const old = value === 'week' ? source.weekAgo() : (last ?? source.answer())
    return isRecord(old.body) ? damages.with(old, { current: source.current }) : old
  }

  /**
   * Remembers a reply, so that the fault "stale" can send it again later. Not for orders: an old reply would look
   * like a second sale.
   */
  #remember(request: Request, reply: Reply): void {
    if (request.method === 'GET') this.#last.set(key(request), reply)
  }
}

function matches({ path, method, times }: Fault, request: Request): boolean {
  if (times === 0 || (method && method !== request.method)) return false
  const asked = path.includes('?') ? `${request.path}?${request.params}` : request.path
  if (!path.includes('*')) return asked.startsWith(path)
  const source = path.split('*').map((text) => text.replace(/[.+?^${}()|[\]\\]/g, '\\$&'))
  return new RegExp(`^${source.join('.*')}$`).test(asked)
}

/** Returns the same text for equal requests. The field `_` is left out, because it is the time of the request. */
function key({ path, params }: Request): string {
  const fields = new URLSearchParams(params)
  fields.delete('_')
  return `${path}?${fields}`
}
