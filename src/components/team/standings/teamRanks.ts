/*
 * Lays the figures of one standings row over those that a team already holds, group by group, and
 * returns a new team or `undefined` if nothing differs. Figures that the row lacks are dropped
 * before the merge, so the held ones survive.
 */
import { count } from '@/app/readers'
import type { Team } from '@/components/login/memberRecord'
import type { StandingsRow } from './standingsRecord'

type Group = Record<string, number | undefined>

/** The team as its row in a report of that week shows it; nothing when that is no news. */
export function withRanks(
  team: Team,
  week: number,
  row: StandingsRow,
  report: 'standings' | 'week',
): Team | undefined {
  const { wins, losses, ties, rank, divrank, overall } = row
  const told: Record<string, Group> = {
    points: { week: row.week, total: row.total },
    ...(report === 'standings'
      ? { rank: { league: rank, division: divrank }, record: { wins, losses, ties } }
      : { rank: { number: overall, week: rank } }),
  }
  // Another week is news in itself, even with equal figures, because the returned team also
  // carries the week.
  let isNews = count(team.week) !== week
  const groups = Object.entries(told).map(([name, group]) => {
    const held = team[name] as Group | undefined
    const fields = Object.entries(group).filter(([, value]) => value !== undefined)
    isNews ||= fields.some(([field, value]) => held?.[field] !== value)
    return [name, { ...held, ...Object.fromEntries(fields) }]
  })
  return isNews ? { ...team, ...Object.fromEntries(groups), week } : undefined
}
