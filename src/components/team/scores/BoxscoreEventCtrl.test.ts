/*
 * Runs the tournament screen's controller, and in the last two tests its template, against a
 * simulated server. Each test signs in with `playAs`, which hands over what that test needs: the
 * server's world, its canned replies, the log of requests or the switch for connection trouble.
 * The screen is opened inside the team's own controller, because it reads the team from there. The
 * tests then wait until the screen's state has settled, move play or the fake clock forward, and
 * compare the points shown with results taken from the world.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { useSettingsService } from '@/app/settings/SettingsService'
import { TeamCtrl } from '@/components/team/TeamCtrl'
import { step } from '../../../../local/service/world/play'
import { resultOf } from '../../../../local/service/world/scoring'
import { Season } from '../../../../local/service/world/standings'
import { openPage, openScreen } from '../../../../tests/openScreen'
import { playAs } from '../../../../tests/playAs'
import { BoxscoreEventCtrl } from './BoxscoreEventCtrl'
import Event from './event.vue'

beforeEach(() => {
  // Timers and the date are both fake, so advancing the clock also fires the screen's own timer.
  // Vitest calls the returned function after each test, which gives the next one a fresh clock.
  vi.useFakeTimers({ now: new Date('2026-06-12T14:05:00') })
  return () => vi.useRealTimers()
})

it('a tournament has the newest points of the own lineup, of the opponent’s and of all other golfers', async () => {
  const { world, trouble } = await playAs('exact', '1518')
  // `periods` counts from 0, so index 11 is week 12, the same week as in `params`.
  const eventId = world.periods[11]!.tournaments[0]!
  const params = { teamId: '1518', week: '12', eventId }
  const { screen } = await openScreen('/member/team/1518', BoxscoreEventCtrl, params, TeamCtrl)
  await vi.waitUntil(() => screen.shown.isKnown)
  const { teams, leaders, isLive } = screen
  // The order is the one in the report. The own team is marked by `isOwn`, not by coming first.
  expect(teams.value.map(({ id, isOwn }) => [id, isOwn])).toEqual([
    ['1516', false],
    ['1518', true],
  ])

  // These are functions because the computed lists are replaced with every new feed. A list read
  // once would keep the old points.
  const lists = () => [...teams.value.map(({ rows }) => rows), leaders.value]
  const shown = () => lists().map((rows) => rows.map(({ golfer, points }) => [golfer.id, points]))
  // The ids come from the rows on the screen, so this comparison checks their points, not which
  // golfers are listed. `?? undefined` turns a null total into the undefined that the screen has
  // for a golfer without points.
  const scored = () =>
    lists().map((rows) =>
      rows.map(({ golfer: { id } }) => [id, resultOf(world, String(id), 12)!.total ?? undefined]),
    )
  // The 120 are what remains of the field after the golfers of both lineups of six are taken out.
  expect(lists().map(({ length }) => length)).toEqual([6, 6, 120])
  // After one more hole the tournament is still live. After the rest of the round it isn't, but
  // the final points must have arrived all the same.
  for (const by of ['hole', 'round'] as const) {
    step(world, by)
    // Sixteen seconds are enough for the timer to ask for live points once.
    await vi.advanceTimersByTimeAsync(16_000)
    expect(shown()).toEqual(scored())
    expect(isLive.value).toBe(by === 'hole')
  }

  // While the server doesn't answer, the points stay on the screen.
  trouble.with = () => 'dropped'
  // The refresh has to resolve although the request fails. A rejection here would fail the test.
  await screen.doRefresh()
  expect(shown()).toEqual(scored())
})

it('a tournament without a connection has no live points, keeps its leaders when a pull fails, and soon follows play again', async () => {
  const { trouble, sent, replies } = await playAs('rowan', '1501')
  // The connection is broken before the screen opens, so there is no earlier report that could be
  // shown.
  trouble.with = () => 'dropped'
  const params = { teamId: '1501', week: '12', eventId: '7012' }
  const { screen } = await openScreen('/member/team/1501', BoxscoreEventCtrl, params, TeamCtrl)
  await vi.waitUntil(() => screen.trouble.value)
  expect([screen.trouble.value, screen.isLive.value]).toEqual(['failure', false])

  // Nothing calls `doRefresh` here. Within 61 seconds the screen has to try again by itself.
  delete trouble.with
  await vi.advanceTimersByTimeAsync(61_000)
  await vi.waitUntil(() => screen.isLive.value)
  expect([screen.trouble.value, screen.leaders.value.length]).toEqual([undefined, 120])

  const settings = useSettingsService()
  // There is no await before the next check, so `isLive` has to follow the setting at once,
  // without waiting for a failed request.
  settings.setOnline(false)
  expect(screen.isLive.value).toBe(false)
  settings.setOnline(true)
  await vi.waitUntil(() => screen.isLive.value)

  // Pulling to refresh asks for everything again ("_" stands for "no cached copy"). The timer only asks for live
  // points.
  const asked = () =>
    sent
      .splice(0)
      .filter(({ path }) => /boxscore|schedule|livestats/.test(path))
      .map(({ path, fields }) => [path, '_' in fields])
  // `asked` empties the log with `splice(0)`, so this call drops the requests made so far, and
  // each later call sees only those since the one before.
  asked()
  await screen.doRefresh()
  expect(asked()).toEqual([
    ['/golf/razevivez/team/1501/boxscore/12/', true],
    ['/golf/razevivez/schedule/12/7012', true],
    ['/javascript/livestats.cgi', true],
  ])
  await vi.advanceTimersByTimeAsync(16_000)
  expect(asked()).toEqual([['/javascript/livestats.cgi', false]])

  // A refused report must not clear the golfers of the report before it.
  replies['/schedule/12/7012'] = { error: 'Closed.' }
  await screen.doRefresh()
  expect(screen.leaders.value).toHaveLength(120)
  trouble.with = () => 'dropped'
  await vi.advanceTimersByTimeAsync(61_000)
  expect([screen.isLive.value, screen.leaders.value.length]).toEqual([false, 120])
})

it('a tournament that ended while the phone slept shows its result', async () => {
  const { world } = await playAs('rowan', '1501')
  const params = { teamId: '1501', week: '12', eventId: '7012' }
  const { screen, isShown } = await openScreen('/member/team/1501', BoxscoreEventCtrl, params, TeamCtrl)
  await vi.waitUntil(() => screen.isLive.value)
  isShown.value = false
  // Vue runs watchers in batches. Without this tick, false and true would fall into one batch and
  // a watcher would see no change.
  await nextTick()
  // This moves the date without firing the timers in between, as on a phone that was asleep for
  // days.
  vi.setSystemTime(new Date('2026-06-15T10:00:00'))
  isShown.value = true
  await vi.waitUntil(() => !screen.isLive.value)
  // The live state can end before the new report arrives, so this check is repeated until the
  // status has changed.
  await vi.waitFor(() => expect(screen.shown.event!.status).toBe('Finished'))
  const [own] = screen.teams.value
  expect(own!.rows.map(({ golfer, points }) => [golfer.id, points])).toEqual(
    own!.rows.map(({ golfer: { id } }) => [id, resultOf(world, String(id), 12)!.total ?? undefined]),
  )
})

it('a golfer covered by Benchsafe brings the replacement’s points, also in the window with their statistics', async () => {
  const { world } = await playAs('injured', '1522')
  const params = { teamId: '1522', week: '12', eventId: '7012' }
  const { screen } = await openScreen('/member/team/1522', BoxscoreEventCtrl, params, TeamCtrl)
  await vi.waitUntil(() => screen.shown.isKnown)
  // The first pass checks the report as loaded. The second checks it after a live feed, which must
  // not put the golfer's own points back in place of the replacement's.
  for (let feed = 0; feed < 2; feed++) {
    const own = screen.teams.value.find(({ id }) => id === '1522')!
    const { golfer, points } = own.rows.find(({ golfer }) => golfer.protected !== undefined)!
    // A golfer without points counts as 0. The sum has to equal the team's result for the week,
    // which holds only if the replacement's points are counted.
    const sum = own.rows.reduce((sum, { points = 0 }) => sum + points, 0)
    expect([points, sum]).toEqual([golfer.protected, new Season(world).week('1522', 12)])
    // With a team id the window takes its row from that lineup, so it has the replacement's
    // points. Without one it takes the row from the whole field, which has the golfer's own total.
    screen.showStatsDetails(golfer.id, '1522')
    expect(screen.peeked.value!.total).toBe(points)
    screen.showStatsDetails(golfer.id)
    expect(screen.peeked.value!.total).toBe(golfer.total)
    screen.closeStats()
    expect(screen.peeked.value).toBeUndefined()
    step(world, 'hole')
    await vi.advanceTimersByTimeAsync(16_000)
  }
})

it.each([
  ['hasn’t begun', 'rowan', '1501', '13', "Scoring for week 13 hasn't started yet."],
  [
    'is hidden from a Basic team',
    'basic',
    '1541',
    '12',
    'Get access to live stats. Upgrade today! Access Restricted',
  ],
  ['is hidden from a barred team', 'basic', '1571', '12', 'Access denied. Call 1-800-555-0142 to upgrade.'],
])('tells why there are no golfers if a tournament %s', async (_, user, teamId, week, text) => {
  const { replies } = await playAs(user, teamId)
  // Only the first case opens this tournament: week 13 gives the id 7013. The other two open 7012.
  replies['/schedule/13/7013'] = { error: 'No games.' }
  const params = { teamId, week, eventId: `70${week}` }
  const { read, rows } = await openPage(`/member/team/${teamId}`, Event, params, TeamCtrl)
  await vi.waitFor(() => expect(read()).toContain(text))
  expect(rows('h1')).toEqual([`Week ${week}`])
})

it('shows how each golfer of both teams plays, and a tap on the points shows how they add up', async () => {
  await playAs('rowan', '1501')
  const params = { teamId: '1501', week: '12', eventId: '7012' }
  const page = await openPage('/member/team/1501', Event, params, TeamCtrl)
  await vi.waitUntil(() => page.rows('.tournament-golfer').length)
  const golfers = page.rows('.tournament-teams .tournament-golfer')
  // A lineup has six golfers, so rows 0 and 2 belong to the first team, and rows 6 and 11 are the
  // first and last of the second.
  expect([golfers[0], golfers[2], golfers[6], golfers[11]]).toEqual([
    'A. Marsh T6: Running, -9 thru 13 Latest News 276,000',
    "P. O'Dwennin T79: Running, +2 thru 4 0",
    'M. Ingleshaw T2: Round 2, -11 720,000',
    'D. Gullane-Firth T112: Round 2, +5 0',
  ])
  expect(page.rows('.own-name')).toEqual(['Fairway Foxes'])
  await page.tap('232,000 points of S. Umbrell')
  await vi.waitFor(() => expect(page.read()).toMatch(/Umbrell.*Points 232,000/))
})
