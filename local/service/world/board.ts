import { escape } from '../pages/html'
import type { Message, Team, World } from '../types'
import { now } from './calendar'

/** Returns all teams that play in the same league as `team`, including itself. */
export function leagueOf(world: World, team: Team): Team[] {
  const ids = world.leagues.get(team.league ?? '')?.teams ?? []
  return ids.flatMap((id) => world.teams.get(id) ?? [])
}

/** Returns the messages that a team has received, the newest first. */
export function boardOf(world: World, team: Team): Message[] {
  return world.messages
    .filter((message) => message.team === team.id && !message.deleted)
    .sort((a, b) => b.sent - a.sent || Number(b.id) - Number(a.id))
}

/** Sends a league message. Each team gets its own copy. `content` isn't markup, so special characters are escaped. */
export function post(world: World, from: Team, to: Iterable<Team>, subject: string, content: string): void {
  const id = String(1 + Math.max(4000, ...world.messages.map((message) => Number(message.id))))
  for (const team of to) {
    world.messages.push({
      team: team.id,
      id,
      from: from.id,
      fromName: from.name,
      subject,
      content: escape(content).replace(/\r\n?|\n/g, '<br>'),
      sent: now(world),
      read: false,
      deleted: false,
    })
  }
}
