/*
 * Checks the scores screen against a simulated server whose world, scene and replies a test can
 * change while the screen is open. Many tests use open() to drive the controller directly, while
 * the later ones render the page and read its text, links and styles. In both cases playAs comes
 * first, because it sets up the user, team and scene that the screen then loads. Time is faked, so
 * it passes through minutes(), or in small steps while vi.waitUntil and vi.waitFor poll. Expected
 * points come from the simulated world itself, from the team's record in My Teams, or from fixed
 * texts.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { listen } from '@/app/events'
import { useSettingsService } from '@/app/settings/SettingsService'
import { watchHistory } from '@/app/transitions'
import type { FlashMessage } from '@/components/flash/FlashService'
import { usePlayerService } from '@/components/player/PlayerService'
import { shortname } from '@/components/player/scoreTexts'
import { saveTrades } from '@/components/team/trade/saveTrades'
import { useTradeService } from '@/components/team/trade/TradeService'
import { TeamCtrl } from '@/components/team/TeamCtrl'
import { lineupOf } from '../../../../local/service/world/lineups'
import { step } from '../../../../local/service/world/play'
import { resultOf } from '../../../../local/service/world/scoring'
import { Season } from '../../../../local/service/world/standings'
import { openPage, openScreen } from '../../../../tests/openScreen'
import { playAs } from '../../../../tests/playAs'
import Scores from './boxscore.vue'
import { BoxscoreCtrl } from './BoxscoreCtrl'

// Vitest hoists this call above the imports, so the controller gets the mocked module too,
// although it is imported earlier in the text.
vi.mock('@/components/layout/popup')

beforeEach(() => {
  // The time has no zone, so it is local time. Later steps count from here: 14:05 plus four hours
  // is 18:05, for example. Tests that need another hour call vi.setSystemTime before they open the
  // screen.
  vi.useFakeTimers({ now: new Date('2026-06-12T14:05:00') })
  // Vitest runs a function returned from beforeEach as cleanup after the test, so the fake clock
  // doesn't leak into the next one.
  return () => vi.useRealTimers()
})

/**
 * The async variant lets promises settle between timers, so requests started by one timer can
 * finish before the next fires. Fractions work: 0.1 is 6 seconds and 0.6 is 36 seconds.
 */
const minutes = (count: number) => vi.advanceTimersByTimeAsync(count * 60_000)

/**
 * What playAs resolves to, so that helpers can take the simulated server as a parameter.
 */
type Server = Awaited<ReturnType<typeof playAs>>

/** Opens Scores of this team. */
async function open(user: string, teamId: string, scene?: string, isServerDown = false) {
  const server = await playAs(user, teamId, scene)
  // The connection drops after playAs has finished but before the screen opens, so the screen's
  // very first requests fail.
  if (isServerDown) server.trouble.with = () => 'dropped'
  const opened = await openScreen(`/member/team/${teamId}`, BoxscoreCtrl, { teamId }, TeamCtrl)
  const { screen } = opened
  // Looks the team up by its id, because the opponent can be first in the list. It is undefined
  // until the matchup has loaded, and it can be 0, so a wait for a truthy value suits only teams
  // that have points.
  const points = () => screen.shown.teams.find(({ id }) => id === teamId)?.total
  // If both objects have an entry of the same name, the one from the opened screen wins.
  return { ...server, ...opened, points }
}

it('shows a team the same live points on Scores as in My Teams, even if its opponent is listed first', async () => {
  const { screen, points, world, record, holdReplies } = await open('exact', '1518')
  // Hold back the live feed and the standings: they would bring the points into My Teams, too.
  const held = ['livestats.cgi', '/standings/'].map((end) => holdReplies(end))
  // The feed and the standings are still held here, so points in My Teams can only have come by
  // way of the boxscore.
  await vi.waitUntil(() => points())
  expect(screen.shown.teams[0]!.id).toBe('1516')
  expect(record().points!.week).toBe(points())
  for (const release of held) release()
  await minutes(0.1)

  // A copy, so that an update of the record in place can't change the values to compare with.
  const before = { ...record().points }
  step(world, 'round')
  // 36 seconds are enough for one more live feed, which is requested about twice a minute during
  // play.
  await minutes(0.6)
  expect(points()).toBeGreaterThan(before.week!)
  // The season's total must move by the same amount as the week. With a total of 1,000 and a week
  // that goes from 200 to 250, it becomes 1,000 - 200 + 250 = 1,050.
  expect(record().points).toEqual({ week: points(), total: before.total! - before.week! + points()! })

  // Only the own matchup opens, and with the own team.
  const links = screen.lines.value.filter(({ isDisabled }) => !isDisabled)
  expect(links.map(({ team, isOwn }) => [team, isOwn])).toEqual([['1518', true]])
})

it.each([
  ['the phone is offline', (_: Server, isOn: boolean) => useSettingsService().setOnline(isOn)],
  [
    'the server is down',
    ({ trouble }: Server, isOn: boolean) => (trouble.with = isOn ? undefined : () => 'dropped'),
  ],
])('keeps golfers’ results while %s, but not as live ones', async (_, connect) => {
  // The rest of the object goes to connect() as the server. The offline case ignores it and
  // switches the setting instead.
  const { screen, ...server } = await open('rowan', '1501')
  const golfers = () => screen.shown.teams.flatMap(({ roster = [] }) => roster)
  // Drops the live marker from headlines, so that "T79: Running, +2 thru 4" compares as "T79: +2
  // thru 4". The place, score and points must stay the same without a connection.
  const results = () => golfers().map(({ headline, total }) => [headline?.replace('Running, ', ''), total])
  const isLive = () => golfers().some((golfer) => golfer.isLive)
  await vi.waitUntil(isLive)
  const before = results()
  connect(server, false)
  // The loss may take up to three minutes to show, and the recovery below up to four.
  await minutes(3)
  expect([isLive(), screen.status.value]).toEqual([false, 'not live'])
  expect(results()).toEqual(before)
  connect(server, true)
  await minutes(4)
  expect(isLive()).toBe(true)
})

it('doesn’t show points as live if the connection was lost while another screen was open', async () => {
  const { screen, isShown } = await open('rowan', '1501')
  const isLive = () => screen.shown.teams.some(({ roster = [] }) => roster.some((golfer) => golfer.isLive))
  await vi.waitUntil(isLive)
  isShown.value = false
  // The pauses of six seconds let the screen react to each change by itself. Without them, hiding,
  // losing the connection and returning could merge into one change.
  await minutes(0.1)
  useSettingsService().setOnline(false)
  await minutes(0.1)
  isShown.value = true
  await minutes(0.1)
  // Six seconds after the return the points must already have lost their live mark, far sooner
  // than the three minutes allowed to a screen that stays open.
  expect([isLive(), screen.status.value]).toEqual([false, 'not live'])
  useSettingsService().setOnline(true)
  await minutes(0.1)
  expect(isLive()).toBe(true)
})

it('opens the points that a golfer in both lineups has for the tapped team', async () => {
  const { screen, points } = await open('rowan', '1501')
  await vi.waitUntil(() => points())
  // The own team comes first here, so the second roster is the opponent's.
  const [own, rival] = screen.shown.teams.map(({ roster }) => roster!)
  // Only the rival has Benchsafe for this golfer, and so other points.
  rival![0] = { ...own![0]!, total: 12 }
  // Both lineups now hold the same golfer id, so the id alone can't decide. The second argument
  // names the team whose entry is meant, and 12 is the total set for the rival.
  screen.showStatsDetails(own![0]!.player!.id, '1502')
  expect(screen.peeked.value!.total).toBe(12)
})

it('gives a disqualified team no points for its golfers, neither on Scores nor in My Teams', async () => {
  const { screen, points, world, record } = await open('disqualified', '1523')
  // Waits for the tournaments rather than for points, since this team's points stay 0 and a wait
  // for them would time out.
  await vi.waitUntil(() => screen.tournaments.value.length)
  step(world, 'round')
  await minutes(0.6)
  const { roster } = screen.shown.teams.find(({ id }) => id === '1523')!
  // Proves that some golfer did score. Otherwise the two zeros below would say nothing about the
  // disqualification.
  expect(roster!.some(({ total }) => total)).toBe(true)
  expect([points(), record().points!.week]).toEqual([0, 0])
})

it.each([
  ['at once', true],
  ['when the member comes back to Scores', false],
])('shows the new golfer after a trade during play: %s', async (_, isOpen) => {
  const { screen, points, isShown } = await open('rowan', '1501', 'flex')
  // Compares with undefined because a total of 0 is a loaded matchup, too.
  await vi.waitUntil(() => points() !== undefined)
  const trades = useTradeService()
  await trades.getRoster()
  // Takes a place that isn't locked, since the round is being played and some golfers may already
  // be fixed.
  const place = trades.team.roster.find(({ locked }) => !locked)!.id
  const golfer = (await usePlayerService().findAll(2)).find(({ status }) => status?.bye)!
  isShown.value = isOpen
  // Gives watchers a chance to see that the screen is hidden before the trade is made.
  await nextTick()
  trades.trade(place, golfer)
  await saveTrades(() => ({ means: 'prepaid' }))
  // Changes nothing in the first case, where the screen was open all along, so the new golfer must
  // appear there through the saved trade. In the second case this is the return to Scores.
  isShown.value = true
  const slot = () => screen.shown.teams[0]!.roster!.find(({ id }) => id === place)
  await vi.waitFor(() => expect(slot()!.player!.id).toBe(golfer.id))
})

it('shows the new week to a member who comes back after it has begun', async () => {
  const { screen, points, isShown } = await open('rowan', '1501', 'closing')
  await vi.waitUntil(() => points())
  expect([screen.title.value, screen.status.value]).toEqual(['Week 12 Scores', 'final'])
  isShown.value = false
  // The week ends during this hour while the screen is hidden, so the new title must come from the
  // return and not from an update seen on the way.
  await minutes(60)
  isShown.value = true
  await vi.waitFor(() =>
    expect([screen.title.value, screen.status.value]).toEqual(['Week 13 Scores', 'in progress']),
  )
})

it('keeps the newest points when the member returns from another matchup', async () => {
  const { screen, points, world, holdReplies } = await open('exact', '1518', 'playoffs-1')
  await vi.waitUntil(() => points())
  const first = points()!
  step(world, 'round')
  await minutes(1)
  const newest = points()!
  // Makes sure that the round changed the points. If both values were equal, the last check
  // couldn't tell old points from new ones.
  expect(newest).not.toBe(first)
  const other = screen.lines.value.find(({ isOwn, isDisabled }) => !isOwn && !isDisabled)!.team
  await screen.viewTeam(other)
  // A pull must reload the matchup being viewed and not jump back to the own one. It must not
  // count as another switch either, so switches stays at 1.
  await screen.doRefresh()
  expect(screen.shown.teams.map(({ id }) => id)).toEqual([other])
  const marked = screen.lines.value.filter(({ isShown }) => isShown)
  expect(marked.map(({ team }) => team)).toEqual([other])
  expect([screen.activated.value, screen.switches.value]).toEqual([undefined, 1])
  // With the live feed held back, the newest points can't arrive from it after the return, so they
  // must have been kept.
  holdReplies('livestats.cgi')
  await screen.viewTeam('1518')
  expect(points()).toBe(newest)
})

it('loads the matchup by itself once the server answers again', async () => {
  const { screen, points, trouble } = await open('rowan', '1501', 'live', true)
  await vi.waitUntil(() => screen.trouble.value)
  expect([screen.trouble.value, screen.shown.teams]).toEqual(['failure', []])
  // Removes the failure without touching the screen. The matchup must then load within 1.1
  // minutes, with no pull or tap.
  delete trouble.with
  await minutes(1.1)
  expect([screen.trouble.value, points()]).toEqual([undefined, expect.any(Number)])
})

/** Returns the texts of all notices that appear from now on. */
function readNotices(): string[] {
  // The caller gets this same array, and it keeps filling as messages arrive. Call the function
  // before opening the screen, or the first notices are missed. The template string turns
  // marked-up texts into plain ones.
  const notices: string[] = []
  listen('flash:message', (messages) =>
    notices.push(...(messages as FlashMessage[]).map(({ text }) => `${text}`)),
  )
  return notices
}

it.each([
  ['matchup', { league: { teams: [{ id: 1501, total: 5 }] } }],
  ['league', { boxscore: { week: 12, team: [{ id: 1501, total: 5 }] } }],
])('keeps all scores on the screen if the server answers a pull without the %s', async (_, reply) => {
  const { screen, points, replies } = await open('rowan', '1501')
  await vi.waitUntil(() => points())
  const before = [points(), screen.shown.teams.length, screen.lines.value.length]
  // Each reply has one half of the report and lacks the other. The half that did arrive, with its
  // 5 points, must not be applied alone, so the points, the teams and the league's lines are all
  // compared.
  replies['/boxscore/12/'] = reply
  await screen.doRefresh()
  expect([points(), screen.shown.teams.length, screen.lines.value.length]).toEqual(before)
})

it('a team without live scores gets new points each night, and a reminder of the upgrade every four hours', async () => {
  const notices = readNotices()
  const { screen, points, world, sent } = await open('basic', '1602')
  await vi.waitUntil(() => points() !== undefined)
  const reminders = () => notices.filter((text) => text.includes('Get access to live stats.')).length
  expect(reminders()).toBe(1)
  await screen.doRefresh()
  // The first reminder came on opening. A pull after 239 minutes is still within the four hours
  // and shows none, while one minute later the full 240 have passed and the next one is due.
  await minutes(239)
  await screen.doRefresh()
  expect(reminders()).toBe(1)
  await minutes(1)
  await screen.doRefresh()
  expect(reminders()).toBe(2)

  step(world, 'round')
  const before = points()
  // Emptying the array keeps the same object, so requests that are recorded later still land in
  // the list that reports() reads.
  sent.length = 0
  const reports = () => sent.filter(({ path }) => path.includes('/boxscore/')).length
  // It is about 18:05 now, so this leads to 3:59 the next morning. Until then the team must keep
  // its old points and send no request for a report. The two minutes below cross 4:00, when
  // exactly one request brings in the round.
  await minutes(9 * 60 + 54)
  expect([reports(), points()]).toEqual([0, before])
  await minutes(2)
  expect([reports(), points()]).toEqual([1, new Season(world).week('1602', 12)])
})

it('asks for a late report every half hour, and then shows the new week', async () => {
  // Must come before open(), because the screen plans its requests from the current time.
  vi.setSystemTime(new Date('2026-06-11T05:10:00'))
  const { screen, sent, world } = await open('rowan', '1501', 'report-late')
  await vi.waitUntil(() => screen.shown.isKnown)
  const reports = () => sent.filter(({ path }) => path.includes('/boxscore/')).length
  expect([screen.title.value, reports()]).toEqual(['Week 11 Scores', 1])
  // The first request goes out at 5:10. At 5:39 there is still one, and at 5:41 there are two, but
  // the second report still holds the old week.
  await minutes(29)
  expect(reports()).toBe(1)
  await minutes(2)
  expect([screen.title.value, reports()]).toEqual(['Week 11 Scores', 2])
  // From now on the server has the new week. The next request is due around 6:10, within the 30
  // minutes that end at 6:11.
  world.scene = 'live'
  await minutes(30)
  expect([screen.title.value, screen.status.value]).toEqual(['Week 12 Scores', 'in progress'])
})

it('follows play again the next morning if the screen stays open all night', async () => {
  vi.setSystemTime(new Date('2026-06-12T21:30:00'))
  const { points, sent } = await open('rowan', '1501', 'between-rounds')
  await vi.waitUntil(() => points())
  const evening = points()
  // Golfers start at 7:00.
  await minutes(9 * 60 + 29)
  const feeds = () => sent.filter(({ path }) => path.endsWith('livestats.cgi')).length
  // It is 6:59 now. At two feeds a minute the night would have taken more than 1,100 requests, so
  // fewer than 30 show that the screen rested.
  expect([points(), feeds() < 30]).toEqual([evening, true])
  sent.length = 0
  await minutes(60)
  // Nearly the whole hour is play. About two requests a minute make some 118, and the limit of 110
  // leaves room for a late start.
  expect(feeds()).toBeGreaterThan(110)
  expect(points()).not.toBe(evening)
})

it('follows another matchup, keeps it after a golfer’s page, and shows the own one after a tap on the tab', async () => {
  const { screen, points, isShown, router, world } = await open('exact', '1518', 'playoffs-1')
  await vi.waitUntil(() => points())
  watchHistory(router)
  const goTo = async (position: number, isOpen: boolean) => {
    // The position is written before the navigation, so that it is in place when the route
    // changes. A lower position than before stands for going back, a higher one for a new visit.
    window.history.replaceState({ position }, '')
    await router.push(`/page-${position}`)
    isShown.value = isOpen
    await nextTick()
  }
  const teams = () => screen.shown.teams.map(({ id }) => id)
  const other = screen.lines.value.find(({ isOwn }) => !isOwn)!.team
  await screen.viewTeam(other)
  step(world, 'round')
  await minutes(1)
  // In this playoff round the other team is alone in its matchup, so it is the first entry. The
  // simulated season counts the round as week 19.
  expect(screen.shown.teams[0]!.total).toBe(new Season(world).week(String(other), 19))

  // Goes on to position 1 and back to 0, as from a golfer's page, which keeps the other matchup.
  // The second trip goes forward from 1 to 2, as a tap on the tab does, and must end at the own
  // team.
  await goTo(1, false)
  await goTo(0, true)
  await minutes(1)
  expect(teams()).toEqual([other])
  await goTo(1, false)
  await goTo(2, true)
  await vi.waitFor(() => expect(teams()).toEqual(['1518']))
  // The tests here share one window, so a leftover position could affect those that follow.
  window.history.replaceState(null, '')
})

it('stays in an old week when the member taps another matchup', async () => {
  const { world } = await playAs('rowan', '1501')
  const notices = readNotices()
  const params = { teamId: '1501', week: '5' }
  const { screen } = await openScreen('/member/team/1501', BoxscoreCtrl, params, TeamCtrl)
  await vi.waitUntil(() => screen.lines.value.length > 1)
  const other = screen.lines.value.find(({ isOwn }) => !isOwn)!.team
  // The points of week 5 in the check below show that the tap kept the week from the address
  // instead of moving to the current one.
  await screen.viewTeam(other)
  const team = screen.shown.teams.find(({ id }) => id === other)
  expect([screen.title.value, team?.total]).toEqual([
    'Week 5 Scores',
    new Season(world).week(String(other), 5),
  ])
  expect(notices).toEqual([])
})

it('shows no reminder of an upgrade to people who review the app for an app store', async () => {
  const { record } = await playAs('reviewer', '1530')
  // Changes the record before the screen opens, so that the controller works with this code from
  // the start.
  Object.assign(record(), { code: 'S' })
  const notices = readNotices()
  const { screen } = await openScreen('/member/team/1530', BoxscoreCtrl, { teamId: '1530' }, TeamCtrl)
  await vi.waitUntil(() => screen.shown.isKnown)
  expect(notices).toEqual([])
})

it('confirms a saved lineup without a reminder of an upgrade', async () => {
  await playAs('basic', '1602')
  const notices = readNotices()
  const params = { teamId: '1602', confirmation: '700123' }
  const { screen } = await openScreen('/member/team/1602', BoxscoreCtrl, params, TeamCtrl)
  // Waits for the scores as well as a notice. Stopping at the confirmation could miss a reminder
  // that comes with the scores, which this team does get when it opens them without a
  // confirmation.
  await vi.waitUntil(() => screen.shown.isKnown && notices.length)
  expect(notices).toEqual([expect.stringMatching(/^Saved\. Confirmation #/)])
  window.history.replaceState(null, '')
})

it('shows the matchup that was tapped last, also when an earlier one arrives later', async () => {
  const { screen, points, holdReplies } = await open('rowan', '1501')
  await vi.waitUntil(() => points())
  const [first, last] = screen.lines.value.filter(({ isOwn }) => !isOwn).map(({ team }) => team)
  const release = holdReplies(`/${first}/`)
  // Not awaited, because it can't finish while its reply is held. The short pause after it lets
  // the request go out before the second tap.
  void screen.viewTeam(first!)
  await minutes(0.1)
  await screen.viewTeam(last!)
  // The older reply arrives when the later matchup is already shown, and it must not replace it.
  release()
  await minutes(0.1)
  expect(screen.shown.teams.map(({ id }) => id)).toContain(last)
})

/**
 * Shared by the rows in which play is going on. The notice below belongs to the same rows and is
 * missing from those with final scores.
 */
const live = 'in progress Ansgrave & District Open – Round 2'
const unofficial = 'NOTE: Scores are not official until after the tournament has ended.'

it.each([
  [
    'during play',
    ['rowan', '1501', 'live'],
    `Week 12 Scores 12 Fairway Foxes 1,267,117 Bogey Bunch 1,320,433 ${live}`,
    "A. Marsh 276,000 Playing now T6 Latest News J. Orme-Tallis 720,000 T2 Latest News P. O'Dwennin 0 Playing now T79: Running, +2 thru 4",
    `D. Gullane-Firth 0 T112: Round 2, +5 ${unofficial} Refresh League Scores`,
    'Bogey Bunch 1,320,433 Fairway Foxes 1,267,117',
    ['Matchup'],
  ],
  [
    'during play, while the team leads',
    ['topten', '1524', 'live'],
    `Week 12 Scores 12 Chip & Charge 190,434 Hook Line Sinkers 256,276 ${live}`,
    'L. Heronsgate 0 Playing now T79: Running, +2 thru 10 A. Vellacorn 66,253 T25',
    `M. Ruddlestowe 66,253 Playing now T25 ${unofficial} Refresh League Scores`,
    'Hook Line Sinkers 256,276 Chip & Charge 190,434',
    ['Matchup'],
  ],
  [
    'after a victory away from home',
    ['exact', '1518', 'trading'],
    'Week 12 Scores 12 Green Jacketeers 361,537 Lost Ball Legion 1,110,575 final',
    'S. Holloran-Bey 0 G. Niven-Ash 6,279 Latest News N. Hartlepost 0 Bye T. Breckan 83,011',
    'S. Umbrell 720,000 Refresh League Scores',
    'Lost Ball Legion 1,110,575 Green Jacketeers 361,537',
    ['Matchup', 'You won:'],
  ],
  [
    'after a tie',
    ['rowan', '1501', 'trading', '9'],
    'Week 9 Scores 9 Fairway Foxes 0 Ace Placers 0 final',
    'F. Ollerhead 0 C. Lintonby 0 Latest News',
    'I. Wrenfold 0 Refresh League Scores',
    'Ace Placers 0 Fairway Foxes 0',
    ['Matchup'],
  ],
  [
    'in the playoffs, where a team plays alone',
    ['rowan', '1501', 'playoffs-1'],
    'Playoff Round 1 R1 Fairway Foxes 475,139 in progress Gravenholt Playoff – Round 2',
    'Alden Marsh $21.5 15,552 T46: Round 2, -1 Latest News Jude Orme-Tallis $19.0 15,552 Playing now T46: Running, -1 thru 15',
    `J&K Tarnley $12.5 50,051 T27: Round 2, -3 Latest News ${unofficial} Refresh League Scores`,
    'Fairway Foxes 475,139',
    ['Matchup'],
  ],
] as const)('%s, the page shows all points', async (_, [user, teamId, scene, week], ...expected) => {
  await playAs(user, teamId, scene)
  // Without a week in the row, spreading undefined adds nothing, and the page picks the current
  // week by itself.
  const params = { teamId, ...(week && { week }) }
  const page = await openPage(`/member/team/${teamId}/boxscore`, Scores, params, TeamCtrl)
  const [head, first, last, league, labels] = expected
  // The word "Refresh" right after the header makes sure that nothing else stands between them,
  // such as a second status.
  await vi.waitFor(() => expect(page.read()).toContain(`${head} Refresh`))
  expect(page.read()).toContain(first)
  expect(page.read()).toContain(last)
  expect(page.labels('.below-title')).toEqual(labels)
  // The league's list names the two teams in the opposite order to the header, so this text can't
  // be derived from the header as it stands. A team that plays alone has a single entry.
  expect(page.rows('.league-scores .own [aria-current] .row-seen')).toEqual([league])
})

it('opens the golfer who was tapped, also one of the opponent', async () => {
  await playAs('rowan', '1501')
  const page = await openPage('/member/team/1501', Scores, { teamId: '1501' }, TeamCtrl)
  await vi.waitUntil(() => page.find('S. Umbrell'))
  await page.tap('S. Umbrell')
  const { currentRoute } = page.router
  // The golfer belongs to the opponent, yet the address keeps the member's own team, 1501.
  await vi.waitFor(() => expect(currentRoute.value.path).toBe('/member/team/1501/scores/player/33044/news'))
})

interface Situation {
  user: string
  team: string
  scene?: string
  /** The week in the address, and the team whose matchup it is. */
  params?: Record<string, string>
  /** True if the member has come from the standings. */
  inStandings?: boolean
}

/** Opens the page of Scores. */
async function openScores({ user, team, scene, params, inStandings }: Situation) {
  const server = await playAs(user, team, scene)
  // The name of the screen the member came from. In the table below, the two situations with it
  // expect the schedule under "reports", and the others that have a schedule expect it under
  // "scores".
  const state = inStandings ? 'member.team.standings-week-boxscore' : ''
  const page = await openPage(`/member/team/${team}`, Scores, { teamId: team, ...params }, TeamCtrl, state)
  return { ...server, ...page }
}

// A period of 0 goes with rows whose header has no placeholder, so no points are looked up for it.
// An undefined schedule means that the page must have no link to one.
it.each<
  [
    what: string,
    title: string,
    header: string,
    period: number,
    schedule: string | undefined,
    Situation,
    text?: string,
  ]
>([
  // In the header, "{1501}" stands for the points of this team.
  [
    'a Basic team, which sees the last week',
    'Week 11 Scores',
    'Fringe Benefits {1541} Scramble Eggs {1556} final',
    11,
    'scores/schedule/11',
    { user: 'basic', team: '1541' },
    'Get access to live stats. Upgrade today!',
  ],
  [
    'a disqualified team',
    'Week 12 Scores',
    'Mulligan Militia {1511} Backspin Bandits disqualified 0 in progress Ansgrave & District Open – Round 2',
    12,
    'scores/schedule/12',
    { user: 'disqualified', team: '1523' },
  ],
  [
    'other teams in an old week',
    'Week 5 Scores',
    'Bogey Bunch {1502} Dew Sweepers {1525} final',
    5,
    'reports/schedule/5',
    { user: 'rowan', team: '1501', params: { week: '5', rteamId: '1502' }, inStandings: true },
  ],
  [
    'a week to come',
    'Week 13 Scores',
    '',
    13,
    'reports/schedule/13',
    { user: 'rowan', team: '1501', params: { week: '13' }, inStandings: true },
    "Scoring for week 13 hasn't started yet.",
  ],
  [
    'a team without golfers',
    'Week 12 Scores',
    'Brand New Spikes 0 in progress Ansgrave & District Open – Round 2',
    12,
    'scores/schedule/12',
    { user: 'fresh', team: '1628' },
    'No roster set for week 12.',
  ],
  [
    'other teams that the member must not see',
    'Week 12 Scores',
    'Ansgrave & District Open – Round 2',
    12,
    'scores/schedule/12',
    { user: 'premium', team: '1513', params: { week: '12', rteamId: '1544' } },
    'Access Restricted',
  ],
  [
    'the member’s own Basic team, opened from another team',
    'Week 12 Scores',
    '',
    12,
    'scores/schedule/12',
    { user: 'basic', team: '1602', params: { week: '12', rteamId: '1541' } },
    'Access denied. Call 1-800-555-0142 to upgrade. Access Restricted',
  ],
  [
    'the member’s own barred team, opened from another team',
    'Week 11 Scores',
    '',
    11,
    'scores/schedule/11',
    { user: 'basic', team: '1602', params: { week: '11', rteamId: '1571' } },
    'Access denied. Call 1-800-555-0142 to upgrade. Access Restricted',
  ],
  [
    'a season to come',
    'League Scores',
    '',
    0,
    undefined,
    { user: 'rowan', team: '1501', scene: 'announced' },
    'Season starts Wednesday, Jul. 22nd',
  ],
  [
    'a team without access',
    'League Scores',
    '',
    0,
    undefined,
    { user: 'basic', team: '1571' },
    'Access denied. Call 1-800-555-0142 to upgrade. Access Restricted',
  ],
  [
    'a team without access after the season',
    'League Scores',
    '',
    0,
    undefined,
    { user: 'basic', team: '1571', scene: 'off-season' },
    'Access denied. Access Restricted',
  ],
])('Scores of %s', async (_, title, header, period, schedule, situation, text = '') => {
  const { world, read, rows, find } = await openScores(situation)
  // Works out the points from the simulated world, so the table needs no fixed numbers: "{1541}"
  // with period 11 becomes that team's total of week 11, with commas between thousands.
  const points = (id: string) => new Season(world).week(id, period)!.toLocaleString('en-US')
  // Gathers everything into one object, so that all parts must be right at the same moment. For
  // the schedule it keeps what follows the team's id in the link, such as "scores/schedule/11".
  const shown = () => ({
    title: rows('h1')[0],
    header: rows('.below-title')[0],
    schedule: find('Matchup schedule')?.href?.split(`/${situation.team}/`)[1],
    text: read().includes(text) && text,
    isUnofficial: read().includes(unofficial),
  })
  // The note on unofficial scores is expected exactly when the header says "in progress" and the
  // team has a lineup to show.
  await vi.waitFor(() =>
    expect(shown()).toEqual({
      title,
      header: header.replace(/\{(\d+)\}/g, (__, id) => points(id)),
      schedule,
      text,
      isUnofficial: header.includes('in progress') && !text.startsWith('No roster'),
    }),
  )
})

it('a matchup has each golfer’s newest points, and a pull asks the server for everything again', async () => {
  const { world, sent, rows, tap, find } = await openScores({ user: 'rowan', team: '1501' })
  const lineup = (team: string) => rows(`section[aria-label="${team}"]`)[0]
  // Reads the world at each call, so after step() the same function returns the new points. The
  // total must exist for each golfer in the lineup.
  const golfers = (team: string) =>
    lineupOf(world, team, 12).map((id) => {
      const points = resultOf(world, id, 12)!.total!
      return `${shortname(world.golfers.get(id)!.name)} ${points.toLocaleString('en-US')}`
    })
  const hasNewest = () =>
    vi.waitFor(() => {
      for (const golfer of golfers('1501')) expect(lineup('Fairway Foxes')).toContain(golfer)
      for (const golfer of golfers('1502')) expect(lineup('Bogey Bunch')).toContain(golfer)
    })
  await vi.waitFor(() => expect(rows('.below-title')[0]).toContain('in progress Ansgrave'))
  await hasNewest()
  expect(lineup('Fairway Foxes')).toContain('Playing now')
  expect(find('A. Marsh')!.getAttribute('href')).toBe('#/member/team/1501/scores/player/33010/news')

  step(world, 'round')
  // No pull is needed here: the open page must pick up the end of the round from its own next
  // feed.
  await minutes(0.6)
  await hasNewest()
  expect(lineup('Fairway Foxes')).not.toContain('Playing now')
  expect(rows('.below-title')[0]).toContain('End of Round 2')

  sent.length = 0
  await tap('Refresh')
  // Leaves out requests for the login and the account, which aren't part of the scores.
  const reports = () => sent.filter(({ path }) => !/authenticate|myaccount/.test(path))
  // Arrays are compared in order, so the four requests must go out in this sequence, with none
  // missing or repeated, and each must carry the field "_".
  await vi.waitFor(() =>
    expect(reports().map(({ path, fields }) => [path, '_' in fields])).toEqual([
      ['/golf/razevivez/team/1501/boxscore/12/', true],
      ['/javascript/livestats.cgi', true],
      ['/golf/razevivez/schedule/12', true],
      ['/golf/razevivez/team/1501/standings/', true],
    ]),
  )
})

it('the bar between the teams shows the home team’s share of the points', async () => {
  await playAs('exact', '1518', 'trading')
  const page = await openPage('/member/team/1518', Scores, { teamId: '1518' }, TeamCtrl)
  const bar = () => page.root.querySelector<HTMLElement>('.matchup-balance span')
  // The bar doesn't exist until the matchup has loaded, and querySelector returns null until then.
  await vi.waitUntil(bar)
  // 361,537 of 1,472,112 points are 24.6 %, so the bar ends 75.4 % left of its full length.
  expect(bar()!.style.transform).toMatch(/^translateX\(-75\.4/)
})
