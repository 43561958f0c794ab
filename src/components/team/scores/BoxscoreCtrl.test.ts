import { beforeEach, expect, it, vi } from 'vitest'
import { usePlayerService } from '@/components/player/PlayerService'
import { saveTrades } from '@/components/team/trade/saveTrades'
import { useTradeService } from '@/components/team/trade/TradeService'
import { TeamCtrl } from '@/components/team/TeamCtrl'
import { step } from '../../../../local/service/world/play'
import { openPage, openScreen } from '../../../../tests/openScreen'
import { playAs } from '../../../../tests/playAs'
import Scores from './boxscore.vue'
import { BoxscoreCtrl } from './BoxscoreCtrl'

vi.mock('@/components/layout/popup')

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-06-12T14:05:00') })
  return () => vi.useRealTimers()
})

const minutes = (count: number) => vi.advanceTimersByTimeAsync(count * 60_000)

/** Opens Scores of this team. */
async function open(user: string, teamId: string, scene?: string, isServerDown = false) {
  const server = await playAs(user, teamId, scene)
  if (isServerDown) server.trouble.with = () => 'dropped'
  const { screen } = await openScreen(`/member/team/${teamId}`, BoxscoreCtrl, { teamId }, TeamCtrl)
  const points = () => screen.shown.teams.find(({ id }) => id === teamId)?.total
  return { ...server, screen, points }
}

it('shows a team the same live points on Scores as in My Teams, even if its opponent is listed first', async () => {
  const { screen, points, world, record, holdReplies } = await open('exact', '1518')
  // Both would bring the points into My Teams, too.
  const held = ['livestats.cgi', '/standings/'].map((end) => holdReplies(end))
  await vi.waitUntil(() => points())
  expect(screen.shown.teams[0]!.id).toBe('1516')
  expect(record().points!.week).toBe(points())
  for (const release of held) release()
  await minutes(0.1)

  const before = { ...record().points }
  step(world, 'round')
  await minutes(0.6)
  expect(points()).toBeGreaterThan(before.week!)
  expect(record().points).toEqual({ week: points(), total: before.total! - before.week! + points()! })

  // Only the own matchup opens, and with the own team.
  const links = screen.lines.value.filter(({ isDisabled }) => !isDisabled)
  expect(links.map(({ team, isOwn }) => [team, isOwn])).toEqual([['1518', true]])
})

it('opens the points that a golfer in both lineups has for the tapped team', async () => {
  const { screen, points } = await open('rowan', '1501')
  await vi.waitUntil(() => points())
  const [own, rival] = screen.shown.teams.map(({ roster }) => roster!)
  // Benchsafe covers the golfer for the rival only.
  rival![0] = { ...own![0]!, total: 12 }
  screen.showStatsDetails(own![0]!.player!.id, '1502')
  expect(screen.peeked.value!.total).toBe(12)
})

it('gives a disqualified team no points for its golfers, neither on Scores nor in My Teams', async () => {
  const { screen, points, world, record } = await open('disqualified', '1523')
  await vi.waitUntil(() => screen.tournaments.value.length)
  step(world, 'round')
  await minutes(0.6)
  const { roster } = screen.shown.teams.find(({ id }) => id === '1523')!
  expect(roster!.some(({ total }) => total)).toBe(true)
  expect([points(), record().points!.week]).toEqual([0, 0])
})

it('shows the new golfer at once after a trade during play', async () => {
  const { screen, points } = await open('rowan', '1501', 'flex')
  await vi.waitUntil(() => points() !== undefined)
  const trades = useTradeService()
  await trades.getRoster()
  const place = trades.team.roster.find(({ locked }) => !locked)!.id
  const golfer = (await usePlayerService().findAll(2)).find(({ status }) => status?.bye)!
  trades.trade(place, golfer)
  await saveTrades({ means: 'prepaid' })
  await minutes(0.05)
  const slot = screen.shown.teams[0]!.roster!.find(({ id }) => id === place)
  expect(slot!.player!.id).toBe(golfer.id)
})

it('keeps the newest points when the member returns from another matchup', async () => {
  const { screen, points, world, holdReplies } = await open('exact', '1518', 'playoffs-1')
  await vi.waitUntil(() => points())
  const first = points()!
  step(world, 'round')
  await minutes(1)
  const newest = points()!
  expect(newest).not.toBe(first)
  const other = screen.lines.value.find(({ isOwn, isDisabled }) => !isOwn && !isDisabled)!.team
  await screen.viewTeam(other)
  expect(screen.shown.teams.map(({ id }) => id)).toEqual([other])
  holdReplies('livestats.cgi')
  await screen.viewTeam('1518')
  expect(points()).toBe(newest)
})

it('loads the matchup by itself once the server answers again', async () => {
  const { screen, points, trouble } = await open('rowan', '1501', 'live', true)
  await vi.waitUntil(() => screen.trouble.value)
  expect([screen.trouble.value, screen.shown.teams]).toEqual(['failure', []])
  delete trouble.with
  await minutes(1.1)
  expect([screen.trouble.value, points()]).toEqual([undefined, expect.any(Number)])
})

it('shows the matchup that was tapped last, also when an earlier one arrives later', async () => {
  const { screen, points, holdReplies } = await open('rowan', '1501')
  await vi.waitUntil(() => points())
  const [first, last] = screen.lines.value.filter(({ isOwn }) => !isOwn).map(({ team }) => team)
  const release = holdReplies(`/${first}/`)
  void screen.viewTeam(first!)
  await minutes(0.1)
  await screen.viewTeam(last!)
  release()
  await minutes(0.1)
  expect(screen.shown.teams.map(({ id }) => id)).toContain(last)
})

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
  const params = { teamId, ...(week && { week }) }
  const page = await openPage(`/member/team/${teamId}/boxscore`, Scores, params, TeamCtrl)
  const [head, first, last, league, labels] = expected
  await vi.waitFor(() => expect(page.read()).toContain(`${head} Refresh`))
  expect(page.read()).toContain(first)
  expect(page.read()).toContain(last)
  expect(page.labels('.below-title')).toEqual(labels)
  expect(page.rows('.league-scores .own [aria-current] .row-seen')).toEqual([league])
})

it('opens the golfer who was tapped, also one of the opponent', async () => {
  await playAs('rowan', '1501')
  const page = await openPage('/member/team/1501', Scores, { teamId: '1501' }, TeamCtrl)
  await vi.waitUntil(() => page.find('S. Umbrell'))
  await page.tap('S. Umbrell')
  const { currentRoute } = page.router
  await vi.waitFor(() => expect(currentRoute.value.path).toBe('/member/team/1501/scores/player/33044/news'))
})
