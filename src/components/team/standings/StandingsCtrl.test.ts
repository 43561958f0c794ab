/*
 * Opens the standings screens, the buddies and the schedule as different members, at different
 * points of a simulated season, and compares what they show with that world. Tests that go through
 * `open` call a screen's setup function and read its state, while those that use `openPage` render
 * the component and read its text. `Season` works out the expected points from the same world, so
 * after `step` the screen must catch up through its own timed checks.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { TeamCtrl } from '@/components/team/TeamCtrl'
import { step } from '../../../../local/service/world/play'
import { Season } from '../../../../local/service/world/standings'
import { openPage, openScreen } from '../../../../tests/openScreen'
import { playAs } from '../../../../tests/playAs'
import Buddies from './buddies.vue'
import League from './index.vue'
import Schedule from './schedule.vue'
import { StandingsCtrl } from './StandingsCtrl'
import { WeeklyStandingsCtrl } from './WeeklyStandingsCtrl'

beforeEach(() => {
  // All timers are faked here, so the screen's repeated checks run only as a test advances the
  // time. `vi.waitFor` and `vi.waitUntil` advance it a little with each attempt, which lets
  // loading finish.
  vi.useFakeTimers({ now: new Date('2026-06-12T14:05:00') })
  return () => vi.useRealTimers()
})

/** Opens a screen in a team's frame, and waits until it has loaded its report. */
async function open<Screen extends { shown: { isKnown: boolean } }>(
  setup: () => Screen,
  teamId: string,
  week = '',
  state = '',
) {
  // `state` is the name of the address. `StandingsCtrl` compares it with the one for the final
  // standings of the regular season; left empty, the screen shows the latest week.
  const { screen } = await openScreen(`/member/team/${teamId}`, setup, { teamId, week }, TeamCtrl, state)
  await vi.waitUntil(() => screen.shown.isKnown)
  return screen
}

it('has the newest points of all teams in the league, and opens only the own matchup', async () => {
  const { world, record } = await playAs('exact', '1518')
  const { sections, lines, wayTo } = await open(StandingsCtrl, '1518')
  const rows = () => sections.value.flatMap(({ teams }) => teams)
  step(world, 'round')
  // Just over two minutes, so that the screen's next check falls within this time and brings the
  // new points.
  await vi.advanceTimersByTimeAsync(121_000)
  const season = new Season(world)
  // The expected list is built in the order of the rows on the screen, so this compares the
  // figures and not the order.
  expect(rows().map(({ id, week, total }) => [id, week, total])).toEqual(
    rows().map(({ id }) => [id, season.week(String(id), 12), season.total(String(id), 12)]),
  )
  expect(record().points).toEqual({ week: season.week('1518', 12), total: season.total('1518', 12) })
  const leaders = lines.value.map(({ line }) => line.teams[0]!.week!)
  // Sorts a copy, as `sort` would otherwise reorder `leaders` itself and the comparison would pass
  // for any order.
  expect(leaders).toEqual([...leaders].sort((a, b) => b - a))

  // Rows without a link add nothing to the list, so a single address means that only the own row
  // leads to a matchup.
  expect(rows().flatMap((row) => wayTo(row).address ?? [])).toEqual(['/member/team/1518/boxscore/12/1518'])
  const own = lines.value.filter(({ isDisabled }) => !isDisabled)
  expect(own.map(({ team, isOwn }) => [team, isOwn])).toEqual([['1518', true]])
})

it.each([
  ['the league', '/standings/', StandingsCtrl],
  ['the best 100 teams', '/week/12/', WeeklyStandingsCtrl],
])('keeps the live points of %s after a refresh, though the report is older', async (_, end, setup) => {
  const { world, sent, replies } = await playAs('rowan', '1501')
  const { page, shown } = await open<ReturnType<typeof StandingsCtrl | typeof WeeklyStandingsCtrl>>(
    setup,
    '1501',
    '12',
  )
  const points = () => shown.teams.find(({ id }) => id === '1501')!.week
  const { path, fields } = sent.find(({ path }) => path.endsWith(end))!
  const address = `https://game.example${path}?${new URLSearchParams(fields)}`
  // Repeats the screen's own report request and keeps the answer as the fixed reply. This must
  // come before `step`: from then on the live feed moves ahead while the report stays at the old
  // points.
  replies[end] = await (await fetch(address, { method: 'GET' })).json()
  step(world, 'round')
  await vi.advanceTimersByTimeAsync(121_000)
  const newest = new Season(world).week('1501', 12)
  expect(points()).toBe(newest)
  // Empties the list so that the check below finds only a report requested by the refresh.
  sent.length = 0
  await page.doRefresh()
  await vi.advanceTimersByTimeAsync(1000)
  expect(sent.some(({ path }) => path.endsWith(end))).toBe(true)
  expect(points()).toBe(newest)
})

// The week comes from the team's access and the address. A Basic team still sees week 11 while
// week 12 is scored. In the first playoff round the latest week is 19, but the final standings
// take the smaller of 19 and the season's 18 weeks.
it.each([
  ['a Basic team', ['basic', '1541', 'live'], 'Week 11', 11, '11'],
  ['the playoffs', ['rowan', '1501', 'playoffs-1'], 'Gold Round 1', 19, 'R1'],
  [
    'the regular season, once it is over',
    ['rowan', '1501', 'playoffs-1', 'member.team.standings-league'],
    'Regular Season',
    18,
    '18',
  ],
])('shows %s the right week', async (_, [user, team, scene, state], subtitle, week, badge) => {
  const { world } = await playAs(user!, team!, scene)
  const screen = await open(StandingsCtrl, team!, '', state)
  const own = screen.shown.teams.find(({ id }) => id === team)!
  const season = new Season(world)
  expect([screen.subtitle.value, own.week, own.total]).toEqual([
    subtitle,
    season.week(team!, week),
    season.total(team!, week),
  ])
  // The link has the plain week number even in the playoffs, 19 for example, where the badge says
  // R1.
  expect(screen.wayTo(own).address).toBe(`/member/team/${team}/boxscore/${week}/${team}`)
  expect(screen.page.schedule.value?.badge).toBe(badge)
})

// `rows` holds the first rows of the table and `own` all rows marked as the member's. In the live
// league, Fairway Foxes have the larger total but stand second, with 4-5-2 against 6-3-2.
it.each([
  [
    'the league',
    League,
    'live',
    'League Standings Week 12 12 League Top 100 Buddies Refresh Alder 1 rank Bogey Bunch',
    ['1 rank Bogey Bunch Total: 7,481,426 (4th) 6-3-2 win/loss'],
    ['2 rank Fairway Foxes Total: 7,486,205 (17th) 4-5-2 win/loss'],
  ],
  [
    'the league in the playoffs',
    League,
    'playoffs-2',
    'League Standings Gold Round 2 R2 League Top 100 Buddies Refresh 1 rank Eagle Eyed Ellas',
    ['1 rank Eagle Eyed Ellas Round 2: 609,944 2,657,025 playoffs'],
    ['7 rank Fairway Foxes Round 2: 597,701 1,006,933 playoffs'],
  ],
  [
    'the buddies',
    Buddies,
    'live',
    'Sunday Nine Week 12 12 League Top 100 Buddies Refresh 1 Nassau Nine',
    [
      '1 Nassau Nine Total: 7,727,661 1,999,313 this week',
      '18 Fairway Foxes Total: 7,486,205 1,267,117 this week',
    ],
    ['18 Fairway Foxes Total: 7,486,205 1,267,117 this week'],
  ],
  [
    'the buddies in the playoffs',
    Buddies,
    'playoffs-2',
    'Sunday Nine Playoff Round 2 R2 League Top 100 Buddies Refresh 15 Nassau Nine',
    ['15 Nassau Nine Round 2: 685,256 2,045,256 playoffs'],
    ['56 Fairway Foxes Round 2: 597,701 1,006,933 playoffs'],
  ],
] as const)(
  'the table of %s shows each team’s place and points',
  async (_, table, scene, head, rows, own) => {
    await playAs('rowan', '1501', scene)
    // The buddies' address includes a week, and week 20 is the second playoff round. The league's
    // table finds its week by itself.
    const params = { teamId: '1501', ...(table === Buddies && { week: scene === 'live' ? '12' : '20' }) }
    const page = await openPage('/member/team/1501/standings', table, params, TeamCtrl)
    await vi.waitFor(() => expect(page.read()).toContain(head))
    expect(page.rows('.table .row-seen').slice(0, rows.length)).toEqual(rows)
    expect(page.rows('.table .own .row-seen')).toEqual(own)
    const period = scene === 'live' ? '12' : 'R2'
    expect(page.labels('ion-header')).toEqual(['Back', `Matchup schedule, ${period}`, 'Standings'])
  },
)

it('the schedule shows each result, and the sums of the season and of the playoffs', async () => {
  await playAs('rowan', '1501', 'playoffs-2')
  const params = { teamId: '1501', week: '12' }
  const page = await openPage('/member/team/1501/scores/schedule/12', Schedule, params, TeamCtrl)
  await vi.waitUntil(() => page.rows('.schedule-row').length)
  const rows = page.rows('.row-seen')
  // Week 8 has index 7. Weeks that ended 0 - 0 are the two ties in the 9-7-2 further down.
  expect(rows.slice(7, 10)).toEqual([
    'Week 8 Turf Turtles Win 467,243 - 419,064',
    'Week 9 Ace Placers Tie 0 - 0',
    'Week 10 Sunday Pins Tie 0 - 0',
  ])
  // The playoff total already includes the round in progress: 409,232 from round 1 and 597,701 so
  // far in round 2 make 1,006,933.
  expect(rows.slice(17)).toEqual([
    'Week 18 Tee Time Tigers Loss 298,688 - 737,378',
    'QOR League Standings Regular Season 9-7-2 Total: 11,982,755',
    'Playoff Round 1 Final 409,232',
    'Playoff Round 2 In Progress',
    'Playoff Round 3 Not Started',
    'QOR League Playoffs 1,006,933 total pts',
  ])
  // The spaces around 'Loss' keep a team name that contains the word from matching.
  expect(page.rows('.lost .row-seen')).toEqual(rows.filter((row) => row.includes(' Loss ')))
  expect(page.rows('[aria-current] .row-seen')).toEqual(['Week 12 Bogey Bunch Win 1,903,517 - 1,509,975'])
})

it.each([
  ['the schedule, if the member has come from there', '/member/team/1501/reports/schedule/12', true],
  ['My Teams otherwise', '/member/team/1501/boxscore', false],
])('leads back to %s', async (_, before, isBack) => {
  // The router keeps the previous address in the history's state, so it has to be there before the
  // screen opens. The test clears it at the end because the tests of this file share one history.
  window.history.replaceState({ back: before }, '')
  await playAs('rowan', '1501')
  const { page } = await open(StandingsCtrl, '1501')
  expect(page.back.value).toBe(isBack ? before : undefined)
  window.history.replaceState(null, '')
})

// The league's report fails in each case, so the page falls back on its text for missing
// standings. The week in it is the current one, 12, even for a Basic team. Before the season there
// is no current week, and the page lists the league's members under another title.
it.each([
  ['to a team with live scores', 'rowan', '1501', 'live', 'Standings for week 12 not yet available.'],
  [
    'to a team without live scores',
    'basic',
    '1602',
    'live',
    'Access to week 12 standings will be available Sunday. Upgrade to Live Stats to access your standings today.',
  ],
  [
    'before the season',
    'rowan',
    '1501',
    'announced',
    'League Members Refresh Season starts Wednesday, Jul. 22nd',
  ],
])('tells when there will be standings: %s', async (_, user, teamId, scene, text) => {
  const { replies } = await playAs(user, teamId, scene)
  replies['/standings/'] = { error: 'Standings not available.' }
  const page = await openPage(`/member/team/${teamId}/standings`, League, { teamId }, TeamCtrl)
  await vi.waitFor(() => expect(page.read()).toContain(text))
})
