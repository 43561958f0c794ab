/**
 * The keys of all items in the local storage begin with this, followed by the store's name and the entry's key:
 * "qor/players/33010".
 */
const ROOT = 'qor/'

export interface Facts {
  written: number
  /** When the entry was last read or written. */
  accessed: number
  /** When the entry expires; `undefined` if it never does. */
  expires?: number
}

interface Entry {
  written: number
  expires?: number
  /** The stored text. It is parsed when the value is read for the first time. */
  json?: string
  /** The parsed value. Callers get copies, so that they can't change it. */
  value?: unknown
}

/**
 * A named set of values in local storage. Expired entries stay readable until they are removed, so that the app can
 * show them offline.
 */
export class Store {
  private readonly known = new Map<string, Entry>()
  /** When each entry was last read or written. */
  private times: Record<string, number>

  /** Throws when the device refuses its storage. */
  constructor(
    readonly name: string,
    /** Default lifetime of an entry in ms. */
    readonly maxAge?: number,
  ) {
    const times = (parse(localStorage.getItem(ROOT + name) ?? '{}') ?? {}) as Record<string, number>
    // Times in the future come from a phone whose date was wrong. They would keep their entries for too long.
    const now = Date.now()
    this.times = Object.fromEntries(Object.entries(times).map(([key, time]) => [key, Math.min(time, now)]))
  }

  /** Returns a copy of the value. */
  read(key: string): unknown {
    const entry = this.entry(key)
    if (!entry) return undefined
    if (entry.json !== undefined) {
      entry.value = parse(entry.json)
      entry.json = undefined
    }
    if (entry.value === undefined) {
      this.remove(key)
      return undefined
    }
    this.times[key] = Date.now()
    return copy(entry.value)
  }

  /** Throws when the storage is full or refuses access. The former value is then kept. */
  write(key: string, json: string, maxAge = this.maxAge): void {
    const written = Date.now()
    const expires = maxAge === undefined ? undefined : written + maxAge
    localStorage.setItem(this.item(key), `${written},${expires ?? ''};${json}`)
    this.known.set(key, { written, expires, json })
    this.times[key] = written
  }

  /** The entry stays readable. */
  expire(key: string): void {
    const entry = this.entry(key)
    if (!entry) return
    entry.expires = 0
    const item = this.item(key)
    const text = localStorage.getItem(item) ?? ''
    try {
      localStorage.setItem(item, `${entry.written},0${text.slice(text.indexOf(';'))}`)
    } catch {
      // The storage is full. The entry has expired only until the next launch.
    }
  }

  remove(key: string): void {
    localStorage.removeItem(this.item(key))
    this.known.delete(key)
    delete this.times[key]
  }

  clear(spares?: RegExp): void {
    for (const key of this.keys()) if (!spares?.test(key)) this.remove(key)
    localStorage.removeItem(ROOT + this.name)
    this.times = {}
  }

  keys(): string[] {
    const start = this.item('')
    return storedItems()
      .filter((item) => item.startsWith(start))
      .map((item) => item.slice(start.length))
  }

  facts(key: string): Facts | undefined {
    const entry = this.entry(key)
    if (!entry) return undefined
    const { written, expires } = entry
    // A time of writing in the future says nothing about the last access.
    const known = written > Date.now() ? 0 : written
    return { written, expires, accessed: Math.max(known, this.times[key] ?? 0) }
  }

  /** The number of characters that the entry takes in the storage. */
  size(key: string): number {
    const item = this.item(key)
    const text = localStorage.getItem(item)
    return text === null ? 0 : item.length + text.length
  }

  /** By how many characters the storage would grow if this text were saved. */
  growth(key: string, json: string): number {
    const times = 2 * (String(Date.now()).length + 1)
    return this.item(key).length + times + json.length - this.size(key)
  }

  /** Saves the access times for the next launch. Reading an entry only updates them in memory. */
  saveAccessTimes(): void {
    try {
      localStorage.setItem(ROOT + this.name, JSON.stringify(this.times))
    } catch {
      // The storage is full. The next launch will use the times of writing instead.
    }
  }

  /**
   * Drops the copy in memory after another window has changed this item. Null: the whole local storage was cleared.
   */
  forget(item: string | null): void {
    const start = this.item('')
    if (item?.startsWith(start)) this.known.delete(item.slice(start.length))
    if (item !== null) return
    this.known.clear()
    this.times = {}
  }

  private item(key: string): string {
    return `${ROOT}${this.name}/${key}`
  }

  private entry(key: string): Entry | undefined {
    const known = this.known.get(key)
    if (known) return known
    const text = localStorage.getItem(this.item(key))
    const parts = text === null ? null : /^(\d+),(\d*);/.exec(text)
    if (!parts) return undefined
    const [head, written, expires] = parts
    const entry: Entry = {
      written: Number(written),
      expires: expires ? Number(expires) : undefined,
      json: text!.slice(head.length),
    }
    this.known.set(key, entry)
    return entry
  }
}

/**
 * Empties all cache stores, also those that the app hasn't opened since its launch. Keeps the entries that `spares`
 * selects.
 */
export function removeAllStores(spares: (name: string, key: string) => boolean): void {
  for (const item of storedItems()) {
    if (!item.startsWith(ROOT)) continue
    const [name = '', ...key] = item.slice(ROOT.length).split('/')
    if (!spares(name, key.join('/'))) localStorage.removeItem(item)
  }
}

/** Returns `undefined` for a damaged text. A phone that loses power may leave half a text. */
function parse(json: string): unknown {
  try {
    return JSON.parse(json)
  } catch {
    return undefined
  }
}

function storedItems(): string[] {
  return Array.from({ length: localStorage.length }, (_, index) => localStorage.key(index) ?? '')
}

/** Copies a value that came from JSON. Much faster than `structuredClone` or parsing it again. */
function copy(value: unknown): unknown {
  if (typeof value !== 'object' || value === null) return value
  if (Array.isArray(value)) return value.map(copy)
  const record: Record<string, unknown> = { ...value }
  for (const name in value) {
    const field = (value as Record<string, unknown>)[name]
    if (typeof field === 'object') record[name] = copy(field)
  }
  return record
}
