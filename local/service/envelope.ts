import { Refusal, type Answer, type World } from './types'
import { now, text } from './world/calendar'

/** A reply of the service before it is encoded, so that faults can still change its fields. */
export interface Reply {
  status: number
  headers: Record<string, string | string[]>
  /** Records and lists are sent as JSON. Text and bytes are sent as they are. */
  body: unknown
}

/** Instead of an HTTP status: the request never gets an answer. */
export const NEVER = 0

export const ACCESS_DENIED = 'Access denied.'

/**
 * Turns the answer of a route into a reply. Adds the server's time, from which the app computes the difference to its
 * own clock.
 */
export function wrap(answer: Answer, world: World): Reply {
  if (!isRaw(answer)) return json({ current: text(now(world)), ...answer })
  const plain = typeof answer.raw === 'string' || answer.raw instanceof Uint8Array
  return {
    status: answer.status ?? 200,
    headers: {
      'Content-Type': answer.type ?? (plain ? 'text/html; charset=utf-8' : JSON_TYPE),
      ...answer.headers,
    },
    body: answer.raw,
  }
}

export function refusal(refused: Refusal, world: World): Reply {
  return wrap({ error: refused.content, ...refused.beside }, world)
}

/** The reply if the address doesn't exist, or if the service itself has failed. */
export function failure(error: string, status: number, world: World): Reply {
  return json({ current: text(now(world)), error }, status)
}

export function json(body: unknown, status = 200): Reply {
  return { status, headers: { 'Content-Type': JSON_TYPE }, body }
}

export function bytes(body: unknown): Buffer {
  if (body instanceof Uint8Array) return Buffer.from(body)
  return Buffer.from(typeof body === 'string' ? body : JSON.stringify(body))
}

const JSON_TYPE = 'application/json; charset=utf-8'

function isRaw(answer: Answer): answer is Extract<Answer, { raw: unknown }> {
  return 'raw' in answer
}
