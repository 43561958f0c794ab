/*
 * Serves golfers' portraits as PNG pictures, which are drawn at the first request and then kept in
 * memory for later ones.
 */
import { PORTRAITS, portrait } from '../drawing/portraits'
import type { Answer, Ask, Route, World } from '../types'

const SIZES = new Map([
  ['thumb', 80],
  ['small', 160],
])
/**
 * Keyed by variant and size, not by golfer: golfers whose ids leave the same remainder after
 * division by `PORTRAITS` share one picture.
 */
const drawn = new Map<string, Buffer>()

export const routes: Route[] = [
  { method: 'GET', path: '/golf/images/playerphotos/7/:size/:file', needs: 'open', answer: photo },
]

function photo({ parts }: Ask, world: World): Answer {
  const size = SIZES.get(parts.size!)
  const golfer = [...world.golfers.values()].find(({ photo }) => photo && photo === parts.file)
  if (!size || !golfer) return { raw: 'No such photo.', type: 'text/plain', status: 404 }
  const variant = Number(golfer.id) % PORTRAITS
  const key = `${variant}/${size}`
  if (!drawn.has(key)) drawn.set(key, portrait(variant, size))
  // Photos of golfers never change and aren't secret, so browsers may cache them.
  return { raw: drawn.get(key), type: 'image/png', headers: { 'Cache-Control': 'public, max-age=86400' } }
}
