/*
 * Checks how a live feed is written into standings that are already on the screen, first for one
 * league and then for the best 100 teams. Each test builds a fresh reactive table from stored
 * rows, passes it a feed, and looks at both the table and the returned `changes` and `matches`.
 * The table is changed in place, so calls within a test build on one another. A feed is skipped if
 * its `updated` value equals the one last stored in the table.
 */
import { describe, expect, it } from 'vitest'
import { reactive } from 'vue'
import { followWeekly } from './followWeekly'
import { followLeague } from './leagueFeed'
import { readTable, weekPoints, type LeagueTable } from './leagueTable'
import type { LiveRow, LiveStandings } from './liveStandingsRecord'
import { readWeekly, type WeeklyTable } from './readWeekly'
import type { StandingsRow } from './standingsRecord'

const team = (id: number, week: number, more: Partial<StandingsRow> = {}): StandingsRow => ({
  id,
  name: `Team ${id}`,
  week,
  total: 1000 + week,
  disqualified: false,
  ...more,
})
const told = (id: number | string, week: number, more: Partial<LiveRow> = {}): LiveRow => ({
  id,
  name: `Team ${id}`,
  week,
  total: 1000 + week,
  ...more,
})
/**
 * The random `updated` makes each new feed count as unseen. A feed made by spreading another one
 * keeps that value.
 */
const feed = (teams: LiveRow[], more: Partial<LiveStandings> = {}): LiveStandings => ({
  week: 12,
  event: [],
  standings: { updated: String(Math.random()), teams },
  buddies: [],
  arrived: 0,
  isOld: false,
  ...more,
})
const ids = (rows: { id: unknown }[]) => rows.map(({ id }) => `${id}`).join()

describe('the live table of a league', () => {
  const rows = [team(1, 30, { opponent: 2 }), team(2, 20, { opponent: 1 }), team(3, 10), team(4, 5)]
  // `readTable` copies the records, so a change in one test reaches neither `rows` nor the next
  // test.
  const league = (): LeagueTable =>
    reactive({
      week: 12,
      playoffs: 0,
      ...readTable({ standings: { teams: rows }, arrived: 0 }, 12),
    })
  const scores = ({ lines }: LeagueTable) => lines.map(({ teams }) => teams.map(weekPoints).join('-')).join()

  it('updates the points in all lists, and puts the leading team of a matchup first', () => {
    const shown = league()
    expect(scores(shown)).toBe('30-20,10,5')
    // Only teams 2 and 4 get new points, which makes two changes. Team 4 now leads the list with
    // 50, and team 2 overtakes its opponent, so the matchup reads 40-30. The text ids must match
    // numeric ones.
    const next = feed([told('2', 40), told(1, 30), told(3, 10), told('4', 50)])
    const { changes, matches } = followLeague(shown, next)
    expect([scores(shown), shown.teams[1]!.week, changes.size, matches]).toEqual(['50,40-30,10', 40, 2, true])
    // `updated` is the same as in the call before, so the 99 points are never read.
    expect(followLeague(shown, { ...next, standings: { ...next.standings!, teams: [told(1, 99)] } })).toEqual(
      {
        changes: new Map(),
        matches: true,
      },
    )
  })

  it('gives a team its new rank when another one overtakes it, though its own points stay', () => {
    const shown = league()
    followLeague(shown, feed([told(1, 30, { rank: 2 }), told(2, 40, { rank: 1 })]))
    expect(shown.teams.slice(0, 2).map(({ rank }) => rank)).toEqual([2, 1])
  })

  // Without a table there is nothing to contradict the screen, so `matches` stays true. In the
  // second case team 1 repeats its 30 points, so the unknown team 9 alone makes it false.
  it.each<[string, LiveStandings, boolean]>([
    ['has no table', feed([], { standings: undefined }), true],
    ['has a team that the league lacks', feed([told(1, 30), told(9, 1)]), false],
    ['is about another week', feed([told(1, 99)], { week: 13 }), false],
  ])('does not change when the feed %s', (_, next, matches) => {
    const shown = league()
    expect(followLeague(shown, next)).toEqual({ changes: new Map(), matches })
    expect(scores(shown)).toBe('30-20,10,5')
  })
})

describe('the live table of the best 100 teams', () => {
  const best = (playoffs = 0, league?: number): WeeklyTable => {
    // `teams[1]` goes into three lists below: the best teams, the buddies and the own team.
    // `readWeekly` must turn it into one record.
    const teams = [team(1, 30, { rank: 1 }), team(2, 20, { rank: 2 }), team(3, 10, { rank: 3 })]
    const report = {
      standings: { id: league, name: 'Qorvanta Gold Bowl', teams },
      buddies: { teams: [team(7, 1, { rank: 90 }), teams[1]!] },
      individual: teams[1],
      arrived: 0,
    }
    return reactive({ week: 12, playoffs, ...readWeekly(report, playoffs) })
  }

  it('adds and removes teams, keeps buddies, and has one record for the own team', () => {
    const shown = best()
    // Team 8 enters and team 2 drops out, though it stays as a buddy and as the own team. The feed
    // doesn't mention buddy 7, which must remain.
    const next = [told(8, 50, { rank: 1 }), told(1, 30, { rank: 2 }), told(3, 12, { rank: 3 })]
    const own = told(2, 11, { rank: 4 })
    const { changes, matches } = followWeekly(shown, feed(next, { own, buddies: [own] }))
    expect([ids(shown.teams), ids(shown.buddies), matches]).toEqual(['8,1,3', '2,7', true])
    // Team 1 only moves from rank 1 to 2, so it isn't expected here. Team 2 comes last because
    // buddies are followed after the best teams.
    expect(ids([...changes.keys()] as StandingsRow[])).toBe('8,3,2')
    expect(shown.own).toBe(shown.buddies[0])
    expect([shown.own!.week, shown.teams[0]!.isNew]).toEqual([11, true])
  })

  it('updates the own team with each feed, also outside the best 100 and without buddies', () => {
    const shown = reactive({ ...best(), buddies: [], own: undefined })
    // The first pass creates the record of team 5. The second can find it only through
    // `shown.own`, as no other list holds it.
    for (const week of [11, 14]) {
      followWeekly(shown, feed([told(1, 30, { rank: 1 })], { own: told(5, week, { rank: 140 }) }))
      expect(shown.own).toMatchObject({ week })
    }
  })

  it('ignores the feed of another playoff league', () => {
    const shown = best(1, 9071)
    const next = feed([told(1, 5, { rank: 2 }), told(2, 6, { rank: 1 }), told(3, 1)])
    expect(followWeekly(shown, next).matches).toBe(false)
    expect(ids(shown.teams)).toBe('1,2,3')
    // The refused feed left `shown.updated` alone, so the same `updated` value is still accepted
    // here.
    followWeekly(shown, { ...next, standings: { ...next.standings!, id: '9071' } })
    expect(ids(shown.teams)).toBe('2,1,3')
  })
})
