/*
 * Runs the controller of the weekly best 100 on a simulated server, and checks its links, its
 * texts and how live points reach its rows. `open` logs a member in, opens the screen for one week
 * and waits until its table is known. Expected figures come from a `Season` computed from the same
 * world that the server plays, so they follow the world instead of being written down here.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { whole } from '@/app/numbers'
import { TeamCtrl } from '@/components/team/TeamCtrl'
import { step } from '../../../../local/service/world/play'
import { Season } from '../../../../local/service/world/standings'
import { openScreen } from '../../../../tests/openScreen'
import { playAs } from '../../../../tests/playAs'
import { WeeklyStandingsCtrl } from './WeeklyStandingsCtrl'

const BUDDIES = 'member.team.standings-week-buddies'

beforeEach(() => {
  // Replaces the timers as well as the date, so that the last test can skip two minutes of waiting
  // for the next report.
  vi.useFakeTimers({ now: new Date('2026-06-12T14:05:00') })
  return () => vi.useRealTimers()
})

async function open(user: string, teamId: string, scene: string, week: number, state = '') {
  const { world } = await playAs(user, teamId, scene)
  const params = { teamId, week: String(week) }
  const { screen } = await openScreen(`/member/team/${teamId}`, WeeklyStandingsCtrl, params, TeamCtrl, state)
  await vi.waitUntil(() => screen.shown.isKnown)
  return { ...screen, season: new Season(world) }
}

/** Links by team id, without the beginning that all have, and the words below the teams' places. */
type Links = Record<string, [link: string | undefined, tag: string]>

// The own team leads to its box score in a normal week, but to the scores of the standings in a
// playoff round. A rival has no link while week 12 is being played, yet has one in round 19, where
// only the tag remains.
it.each<[string, Parameters<typeof open>, Links]>([
  [
    'a week that is being played',
    ['rowan', '1501', 'live', 12],
    {
      1501: ['boxscore/12/1501', ''],
      1516: [undefined, 'in league'],
      1610: ['standings/12/scores/1610', ''],
    },
  ],
  [
    'a week that is being played, to a member who plays in several leagues',
    ['three', '1509', 'live', 12],
    {
      1601: ['standings/12/scores/1601', ''],
      1537: [undefined, 'in league'],
      1590: ['standings/12/scores/1590', ''],
    },
  ],
  [
    'a week that is being played, to a Basic team',
    ['basic', '1541', 'live', 12],
    { 1511: [undefined, 'restricted'] },
  ],
  [
    'a past week, to a Basic team',
    ['basic', '1541', 'live', 11],
    { 1602: ['standings/11/scores/1602', ''], 1511: [undefined, 'restricted'] },
  ],
  [
    'a playoff round',
    ['rowan', '1501', 'playoffs-1', 19],
    { 1501: ['standings/19/scores/1501', ''], 1520: ['standings/19/scores/1520', 'in league'] },
  ],
])('links to the matchups that the member may see: %s', async (_, opened, links) => {
  const { shown, wayTo } = await open(...opened)
  for (const [id, [link, tag]] of Object.entries(links)) {
    const way = wayTo(shown.teams.find((row) => row.id === id)!)
    // `link &&` keeps `undefined` for a row without a link, so the missing address is compared
    // too.
    expect([way.address, way.tag]).toEqual([link && `/member/team/${opened[1]}/${link}`, tag])
  }
})

it('lists a team below the best 100 only if it isn’t one of them', async () => {
  const best = await open('rowan', '1501', 'live', 12)
  expect(best.outside.value).toBeUndefined()
  const { season, outside, text } = await open('basic', '1541', 'live', 12)
  expect(text.value(outside.value!, 12)).toMatchObject({
    place: whole(season.places(12, 'week').get('1541')!),
    note: `Total: ${whole(season.total('1541', 12))}`,
    figure: whole(season.week('1541', 12)!),
  })
})

it('counts the points of the playoffs, in the own playoff league as among buddies', async () => {
  const first = await open('rowan', '1501', 'playoffs-1', 19)
  const own = first.shown.teams.find(({ id }) => id === '1501')!
  // The league's teams are in order of their places, so index 0 means place 1.
  const place = first.season.bowl('9071', 19)!.teams.indexOf('1501') + 1
  expect(first.period.value).toBe('Gold Round 1')
  const total = whole(first.season.total('1501', 19))
  expect(first.text.value(own, 1)).toMatchObject({ place: String(place), note: 'Rowan Pike', figure: total })
  expect(first.page.schedule.value?.badge).toBe('R1')

  const { period, shown, text, season, wayTo } = await open('rowan', '1501', 'playoffs-2', 20, BUDDIES)
  expect(period.value).toBe('Playoff Round 2')
  const buddy = shown.buddies.find(({ id }) => id === '1501')!
  // Among buddies there is no common playoff league, so the place is the one by total points in
  // the whole season, and the round's own points move into the note. Week 20 is round 2, as week
  // 19 is round 1.
  expect(text.value(buddy, 2)).toMatchObject({
    place: whole(season.places(20, 'total').get('1501')!),
    note: `Round 2: ${whole(season.week('1501', 20)!)}`,
    figure: whole(season.total('1501', 20)),
  })
  // In a normal week `wayTo` leaves out the tags among buddies, but in the playoffs it keeps them.
  expect(shown.buddies.map((row) => wayTo(row).tag)).toContain('in league')
})

it('brings the live points of a team below the best 100 into its row and into My Teams', async () => {
  const { world, record } = await playAs('quiet', '1526')
  const params = { teamId: '1526', week: '12' }
  const { screen } = await openScreen('/member/team/1526', WeeklyStandingsCtrl, params, TeamCtrl)
  await vi.waitUntil(() => screen.outside.value)
  // Keeps the number and not the row, as live points may be written into the same object.
  const before = screen.outside.value!.week
  step(world, 'round')
  await vi.advanceTimersByTimeAsync(121_000)
  // Built after the step, so that it has the new points.
  const season = new Season(world)
  const points = { week: season.week('1526', 12), total: season.total('1526', 12) }
  // Makes sure that the step has changed the points. Otherwise the checks below would pass without
  // any update.
  expect(points.week).not.toBe(before)
  expect(screen.outside.value).toMatchObject(points)
  expect(record().points).toEqual(points)
})
