import type { Service } from '../server'
import { Problem, type Input } from './commands'

export const PUBLISHED = ['golfer-news', 'game-news', 'blog', 'message', 'announcement']

export function publish({ world }: Service, input: Input): void {
  if (input.kind !== 'announcement') throw new Problem('unknown kind')
  world.announcement = input.content ?? null
}

export function push({ world }: Service, { to, payload }: Input): void {
  if (typeof payload !== 'object' || payload === null) throw new Problem('payload is a record')
  world.outbox.pushes.push({ to: String(to), payload })
}
