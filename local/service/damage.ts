import { json, type Reply } from './envelope'

/**
 * Ways to change a complete reply, so that tests can see how the app copes with it. The names are kinds of faults.
 */
export const damages = {
  status: (_: Reply, value: unknown) =>
    json({ error: 'The service is not available.' }, Number(value) || 500),
  empty: (reply: Reply) => ({ ...reply, body: '' }),
  error: (reply: Reply, value: unknown) => beside(reply, { error: value ?? 'Something went wrong.' }),
  with: (reply: Reply, value: unknown) => beside(reply, isRecord(value) ? value : {}),
  script: (reply: Reply) => beside(reply, { error: HOSTILE, announcement: HOSTILE }),
  bare: (reply: Reply) => ({ ...reply, body: Array.isArray(reply.body) ? reply.body : bare(reply.body) }),
  texts: (reply: Reply) => ({ ...reply, body: texts(reply.body) }),
  numbers: (reply: Reply) => ({ ...reply, body: numbers(reply.body) }),
  without: (reply: Reply, value: unknown) => ({ ...reply, body: [value].flat().reduce(without, reply.body) }),
  page: (reply: Reply, value: unknown) =>
    beside(reply, { page: { ...(isRecord(reply.body) ? (reply.body.page as object) : {}), current: value } }),
} satisfies Record<string, (reply: Reply, value: unknown) => Reply>

type Fields = Record<string, unknown>

/** A text that calls `hacked()` if a page inserts it as markup. */
const HOSTILE =
  'Week moved.<script>hacked()</script><img src="x" onerror="hacked()"><a href="javascript:hacked()">More</a>'

export function isRecord(value: unknown): value is Fields {
  return (
    typeof value === 'object' && value !== null && !Array.isArray(value) && !(value instanceof Uint8Array)
  )
}

function beside(reply: Reply, fields: Fields): Reply {
  return isRecord(reply.body) ? { ...reply, body: { ...reply.body, ...fields } } : json(fields)
}

/**
 * Copies the body of a reply. `change` is called for every value, with the name of its field, and returns the new
 * value.
 */
function rebuild(value: unknown, change: (value: unknown, name: string, parent: string) => unknown): unknown {
  const walk = (value: unknown, name: string, parent: string): unknown => {
    if (Array.isArray(value))
      return change(
        value.map((entry) => walk(entry, name, parent)),
        name,
        parent,
      )
    if (!isRecord(value)) return change(value, name, parent)
    const fields = Object.entries(value).map(([field, entry]) => [field, walk(entry, field, name)])
    return change(Object.fromEntries(fields), name, parent)
  }
  return walk(value, '', '')
}

const bare = (body: unknown) =>
  rebuild(body, (value) => (Array.isArray(value) && value.length === 1 ? value[0] : value))

const texts = (body: unknown) => rebuild(body, (value) => (typeof value === 'number' ? String(value) : value))

/**
 * Turns ids that are sent as texts into numbers. Ids of playoff leagues stay, because the app compares them as texts.
 */
const numbers = (body: unknown) =>
  rebuild(body, (value, name, parent) => {
    const isId = /id$/i.test(name) && !['league', 'standings'].includes(parent)
    return isId && typeof value === 'string' && /^\d+$/.test(value) ? Number(value) : value
  })

/** Removes a field from the body of a reply. `path` is for example "event" or "standings.updated". */
function without(body: unknown, path: unknown): unknown {
  if (!isRecord(body)) return body
  const [name = '', ...rest] = String(path).split('.')
  const { [name]: gone, ...others } = body
  return rest.length && name in body ? { ...others, [name]: without(gone, rest.join('.')) } : others
}
