import { reactive } from 'vue'
import type { Changes } from '@/app/markChanged'
import { sameId } from '@/app/readers'
import type { Followed } from '@/components/team/period/useLiveFeed'
import { followRow } from './followRow'
import { isOnScreen } from './leagueFeed'
import type { LiveRow, LiveStandings } from './liveStandingsRecord'
import type { WeeklyRow, WeeklyTable } from './readWeekly'
import { weeklyOrder } from './weeklyOrder'

/**
 * Updates both tables from the live feed. Teams can enter and leave the best 100; buddies are only added, never
 * removed.
 */
export function followWeekly(shown: WeeklyTable, feed: LiveStandings): Followed {
  const changes: Changes = new Map()
  const { standings, buddies, own } = feed
  if (!standings?.teams.length || isOnScreen(shown, standings)) return { changes, matches: true }
  const isOther = !!shown.league && !sameId(shown.league.id, standings.id)
  if (feed.week !== shown.week || !shown.teams.length || isOther) return { changes, matches: false }

  const rows = [...shown.teams, ...shown.buddies, ...(shown.own ? [shown.own] : [])]
  const records = new Map(rows.map((row) => [`${row.id}`, row]))
  const follow = (live: LiveRow): WeeklyRow => {
    const held = records.get(`${live.id}`)
    const row = held ?? arrival(live)
    const change = followRow(row, live)
    if (change || !held) changes.set(row, held ? change! : 'changed')
    records.set(`${live.id}`, row)
    return row
  }

  shown.updated = standings.updated
  // If the feed has fewer teams than the screen, it is incomplete. Load the whole report again.
  const matches = standings.teams.length >= shown.teams.length
  const teams = standings.teams.map(follow)
  // The live feed doesn't name each team's playoff league. All teams in this table belong to the same one.
  for (const team of teams) team.playoffid ??= standings.id
  shown.teams = teams.sort(weeklyOrder(shown.playoffs, shown.league?.id))
  shown.buddies = [...new Set([...shown.buddies, ...buddies.map(follow)])].sort(weeklyOrder(shown.playoffs))
  if (own) shown.own = follow(own)
  return { changes, matches }
}

const arrival = ({ id, name }: LiveRow): WeeklyRow => reactive({ id, name, disqualified: false, isNew: true })
