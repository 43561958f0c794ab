import { toRaw } from 'vue'
import { amount, count, flag, isRecord, records } from '@/app/readers'
import type { Member, Subscription, Team } from './memberRecord'

/** Reads a member's record, or a part of it, from a reply. Missing counts are 0, missing flags false. */
export function readMember(data: Record<string, unknown>): Member {
  const { seasonpass, subscription, reviewer, ...member } = named(data)
  const pass = isRecord(seasonpass) ? readSeasonPass(seasonpass) : undefined
  const subscriptions = pass ? [pass] : records(subscription).map(readSubscription)
  const messages = member.messages ?? preferences(data)
  return {
    ...member,
    seasonpass: pass ? pass.active : flag(seasonpass),
    trades: count(data.trades),
    fantasybucks: count(data.fantasybucks),
    ...(messages ? { messages } : {}),
    ...(subscriptions.length && { subscription: subscriptions }),
    ...(reviewer !== undefined && { reviewer: flag(reviewer) }),
  }
}

/** Some replies have separate fields instead of `messages`: "messages-league". */
function preferences(data: object): Record<string, unknown> | undefined {
  const found = Object.entries(data).flatMap(([name, value]) => {
    const preference = /^messages-(.+)/.exec(name)?.[1]
    return preference ? [[preference, value]] : []
  })
  return found.length ? Object.fromEntries(found) : undefined
}

const readSubscription = (entry: Record<string, unknown>): Subscription => ({
  ...entry,
  active: flag(entry.active),
  renew: flag(entry.renew),
})

export const readSeasonPass = (entry: Record<string, unknown>): Subscription => ({
  ...readSubscription(entry),
  name: 'Season Pass',
})

export function readTeam(data: Record<string, unknown>): Team {
  const { razevivez, ...team } = named(data)
  const cap = amount(razevivez)
  return {
    ...(team as { id: Team['id'] }),
    seasonpass: flag(data.seasonpass),
    protected: flag(data.protected),
    tradecerts: count(data.tradecerts),
    ...(cap > 0 && { razevivez: cap }),
  }
}

type Standings = Pick<Team, 'week' | 'points' | 'rank' | 'record' | 'razevivez'>

/** Reads points, ranks and wins. Fields that the reply lacks are left out. */
export function readStandings(data: Record<string, unknown>): Standings {
  const week = count(data.week)
  const cap = amount(data.razevivez)
  return {
    ...(week > 0 && { week }),
    ...(isRecord(data.points) && { points: numbers(data.points, amount) }),
    ...(isRecord(data.rank) && { rank: numbers(data.rank, count) }),
    ...(isRecord(data.record) && { record: numbers(data.record, count) }),
    ...(cap > 0 && { razevivez: cap }),
  }
}

/**
 * The standings as they were after the last period that is over. The ranks include points of the period in play, so
 * they are left out. So are the week and the points if they can't be worked out: the total of the playoffs starts from
 * 0, and two periods may be in play at once.
 */
export function beforeWeek(
  { week, points, rank: _, ...facts }: Standings,
  over: number,
  season: number,
): Standings {
  const { total, week: latest = 0 } = points ?? {}
  if (total === undefined || !over || over === season || Number(week) !== over + 1) return facts
  return { ...facts, week: over, points: { total: total - latest } }
}

const numbers = (group: object, read: typeof count): Record<string, number> =>
  Object.fromEntries(
    Object.entries(group)
      .map(([name, value]): [string, number] => [name, read(value, NaN)])
      .filter(([, number]) => !Number.isNaN(number)),
  )

/** Leaves out fields such as "messages-league", which `preferences` reads. */
const named = (data: object): Record<string, unknown> =>
  Object.fromEntries(Object.entries(data).filter(([name]) => /^\w+$/.test(name)))

/** Copies new values into the record. True if anything has changed; objects and lists always count as changed. */
export function copyChanges(held: Record<string, unknown>, latest: Record<string, unknown>): boolean {
  const changes = Object.entries(latest).filter(([name, value]) => toRaw(held[name]) !== toRaw(value))
  Object.assign(held, Object.fromEntries(changes))
  return changes.length > 0
}

/** Replaces the contents of a record that others keep a reference to. */
export function replaceContents<T extends Record<string, unknown>>(held: T, contents: T): T {
  for (const name of Object.keys(held)) if (!(name in contents)) delete held[name]
  return Object.assign(held, contents)
}
