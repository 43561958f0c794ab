import { announcements } from '../data/announcements'
import { linkList } from '../routes/links'
import type { Service } from '../shared'
import type { Team, World } from '../types'
import { leagueOf, post } from '../world/board'
import { now } from '../world/calendar'
import { Problem, type Input } from './commands'

/**
 * Everything that can be published while the app runs, such as news or a league message. Missing texts are filled in.
 */
const kinds: Record<string, (world: World, input: Input, url: string) => void> = {
  'golfer-news': (world, { golfer, rank, ...input }) => {
    const { id } = world.golfers.get(String(golfer)) ?? refuse('unknown golfer')
    world.golferNews.unshift({
      id: nextId(world.golferNews),
      headline: written(input.headline, 'News from the range'),
      teaser: written(input.content, 'More after his round.'),
      date: now(world),
      rank: typeof rank === 'number' ? rank : undefined,
      golfer: id,
    })
  },
  'game-news': (world, input) => {
    const id = nextId(world.gameNews)
    const body = written(input.content, '<p>Good luck this week.</p>')
    const headline = written(input.headline, 'News from the game')
    world.gameNews.unshift({ id, headline, date: now(world), url: `/golf/razevivez/news/extra-${id}`, body })
  },
  blog: (world, input) => {
    const content = written(input.content, '<p>Good luck this week.</p>')
    const title = written(input.headline, 'From the clubhouse')
    world.posts.unshift({ id: nextId(world.posts), title, date: now(world), content, excerpt: content })
  },
  message: (world, { team, from, ...input }) => {
    const to = world.teams.get(String(team)) ?? refuse('unknown team')
    const sender = from === undefined ? neighbour(world, to) : world.teams.get(String(from))
    if (!sender) throw new Problem('nobody to write from')
    post(world, sender, [to], written(input.headline, 'Hello'), written(input.content, 'Ready for Thursday?'))
  },
  /** `content` is the text of the announcement, or the name of a prepared one. */
  announcement: (world, { content }, url) => {
    const held: Record<string, unknown> = { ...announcements, links: `Try these: ${linkList(url)}` }
    const isName = typeof content === 'string' && Object.hasOwn(held, content)
    world.announcement = isName ? held[content] : (content ?? undefined)
  },
}

export const PUBLISHED = Object.keys(kinds)

export function publish({ world, url }: Service, { kind, ...input }: Input): void {
  if (!Object.hasOwn(kinds, String(kind))) throw new Problem(`kind is one of ${PUBLISHED.join(', ')}`)
  kinds[String(kind)]!(world, input, url)
}

/** Sends a push message to a phone. If it is about a league message, also writes that message. */
export function push({ world, url }: Service, { to, payload }: Input): void {
  if (typeof to !== 'string' || !to) throw new Problem('to is the push token of a device')
  if (typeof payload !== 'object' || payload === null) throw new Problem('payload is a record')
  const { action, message, body } = payload as Input
  const team = /\/team\/(\d+)\/messages/.exec(String(action))?.[1]
  if (team) kinds.message!(world, { team, content: message ?? body }, url)
  world.outbox.pushes.push({ to, payload })
}

function neighbour(world: World, team: Team): Team | undefined {
  return leagueOf(world, team).find((other) => other !== team)
}

function nextId(list: { id: string }[]): string {
  return String(1 + Math.max(0, ...list.map(({ id }) => Number(id))))
}

function written(text: unknown, otherwise: string): string {
  return typeof text === 'string' && text ? text : otherwise
}

function refuse(problem: string): never {
  throw new Problem(problem)
}
