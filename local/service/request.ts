import type { IncomingMessage } from 'node:http'

/** A request after it was checked and decoded. */
export interface Request {
  method: string
  /** The path of the request without its query. Escapes such as "%20" aren't decoded. */
  path: string
  params: URLSearchParams
  json?: unknown
  headers: Record<string, string>
}

/** Thrown if a request can't be understood. Its reply is an error. */
export class Malformed extends Error {
  constructor(
    readonly status: number,
    message: string,
  ) {
    super(message)
  }
}

const LARGEST_BODY = 1_000_000

export async function read(incoming: IncomingMessage): Promise<Request> {
  const [path = '/', query = ''] = split(incoming.url ?? '/', '?')
  const headers = Object.fromEntries(
    Object.entries(incoming.headers).map(([name, value]) => [name, String(value)]),
  )
  const request: Request = {
    method: incoming.method ?? 'GET',
    path,
    params: fields(query),
    headers,
  }
  if (decoded(path).includes('\0')) throw new Malformed(400, 'Malformed address.')
  if (request.method !== 'GET') await readBody(incoming, request)
  return request
}

async function readBody(incoming: IncomingMessage, request: Request): Promise<void> {
  const text = await bodyText(incoming)
  if (!text) return
  const type = (request.headers['content-type'] ?? '').split(';')[0]!.trim().toLowerCase()
  if (type === 'application/json') {
    try {
      request.json = JSON.parse(text)
    } catch {
      throw new Malformed(400, 'Invalid JSON provided.')
    }
  } else if (type === 'application/x-www-form-urlencoded') {
    for (const [name, value] of fields(text)) request.params.append(name, value)
  } else {
    throw new Malformed(415, 'Form fields expected.')
  }
}

async function bodyText(incoming: IncomingMessage): Promise<string> {
  const chunks: Buffer[] = []
  let size = 0
  for await (const chunk of incoming as AsyncIterable<Buffer>) {
    size += chunk.length
    // If the request is too large, read it to the end but don't keep it. The client reads no reply while it is still
    // sending.
    if (size <= LARGEST_BODY) chunks.push(chunk)
  }
  if (size > LARGEST_BODY) throw new Malformed(413, 'Request too large.')
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(Buffer.concat(chunks))
  } catch {
    throw new Malformed(400, 'Text must be UTF-8.')
  }
}

/** Reads form fields. `URLSearchParams` silently changes wrong percent escapes, so `decoded` refuses them first. */
function fields(text: string): URLSearchParams {
  decoded(text)
  return new URLSearchParams(text)
}

export function decoded(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    throw new Malformed(400, 'Malformed escape in address or fields.')
  }
}

function split(text: string, mark: string): [string, string?] {
  const at = text.indexOf(mark)
  return at < 0 ? [text] : [text.slice(0, at), text.slice(at + 1)]
}
