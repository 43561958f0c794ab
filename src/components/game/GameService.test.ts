import { beforeEach, expect, it, vi } from 'vitest'
import { useDateService } from '@/app/clock/DateService'
import { broadcast, listen } from '@/app/events'
import { useSettingsService } from '@/app/settings/SettingsService'
import { startGameServer } from '../../../tests/gameServer'
import { useGameService, type GamePeriod, type GameRecord } from './GameService'

const HOUR = 3_600_000
const DAY = 24 * HOUR

/** The server's text for a date that is this many days from now. */
const day = (days: number) => useDateService().format(new Date(Date.now() + days * DAY), 'iso')
const window = (from: number, to: number, more: Partial<GamePeriod> = {}): GamePeriod => ({
  START_DATE: day(from),
  END_DATE: day(to),
  ...more,
})
const marked = (PERIOD: number): GamePeriod => ({ PERIOD, PLAYOFFS: 'Y' })

/** The game as it would be with this calendar. */
function gameWith(calendar: Partial<GameRecord>) {
  const game = useGameService()
  Object.assign(game.getDetails(), calendar)
  return game
}

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] })
  return () => vi.useRealTimers()
})

const closed = false
const later = expect.stringMatching(/^\d{4}-/)

it.each([
  // The answers of isRegistration, isChangeTeam, isTrading, isScoring, isFlexTrading, getCurrent, hasStarted,
  // isPlayoffs and isInPlayoffs.
  ['announced', true, later, closed, closed, false, false, false, false, false],
  ['picking', true, true, 1, closed, false, false, false, false, false],
  ['last-hours', true, true, 15, closed, false, 14, 14, false, false],
  ['trading', true, true, 13, closed, false, 12, 12, false, false],
  ['live', true, later, closed, 12, false, 12, 11, false, false],
  ['flex', true, true, 12, 12, 12, 12, 11, false, false],
  ['between-periods', true, later, closed, closed, false, 12, 12, false, false],
  ['playoff-trading', closed, true, 19, closed, false, 18, 18, 1, false],
  ['playoffs-1', closed, later, closed, 19, false, 19, 18, 1, 1],
  ['overlap', closed, later, closed, 20, false, 20, 18, 2, 2],
  ['playoffs-3', closed, false, closed, 21, false, 21, 20, 3, 3],
  ['off-season', closed, false, closed, closed, false, 21, 21, 3, 3],
  ['new-season', true, later, closed, closed, false, false, false, 3, false],
])('knows what is open: %s', async (scene, ...answers) => {
  startGameServer(scene)
  const game = useGameService()
  await game.load()
  expect([
    game.isRegistration(),
    game.isChangeTeam(),
    game.isTrading(),
    game.isScoring(),
    game.isFlexTrading(),
    game.getCurrent(),
    game.hasStarted(),
    game.isPlayoffs(),
    game.isInPlayoffs(),
  ]).toEqual(answers)
})

it.each<[string, () => Partial<GameRecord>, number | false, number | false]>([
  ['nothing known', () => ({}), false, false],
  ['week 5 under way', () => ({ scoring: window(-1, 1, { PERIOD: '5' }) }), 5, 4],
  ['week 5 to come', () => ({ scoring: window(1, 4, { PERIOD: 5 }) }), 4, 4],
  [
    'week 5 over, week 6 under way',
    () => ({ scoring: [window(-8, -4, { PERIOD: 5 }), window(-1, 1, { PERIOD: 6 })] }),
    6,
    5,
  ],
  [
    'weeks 5 and 6 under way',
    () => ({ scoring: [window(-8, 1, { PERIOD: 5 }), window(-1, 1, { PERIOD: 6 })] }),
    6,
    4,
  ],
  [
    'several weeks to come, trading for week 3',
    () => ({ scoring: [window(1, 2, { PERIOD: 3 }), window(2, 3, { PERIOD: 4 })], trading: { PERIOD: 3 } }),
    2,
    2,
  ],
  [
    'only last season scored',
    () => ({ scoring: window(-99, -96, { PERIOD: 22 }), upcoming: { PERIOD: 1 }, trading: { PERIOD: 1 } }),
    false,
    false,
  ],
  [
    'registration for the next season open',
    () => ({
      scoring: window(-40, -36, { PERIOD: 21 }),
      trading: window(-43, -40, { PERIOD: 21 }),
      registration: window(-5, 99),
    }),
    false,
    false,
  ],
])('finds the current week and the last one scored: %s', (_, calendar, current, last) => {
  const game = gameWith(calendar())
  expect([game.getCurrent(), game.hasStarted()]).toEqual([current, last])
})

it.each<[Partial<GameRecord>, number | false]>([
  [{ trading: { PERIOD: 20, playoffs: '2' } }, 2],
  [{ trading: { PERIOD: 12, playoffs: '-' } }, false],
  [{ trading: { PERIOD: '20' }, scoring: marked(20) }, 1],
  [{ trading: { PERIOD: 20 }, scoring: marked(19), upcoming: marked(20) }, 2],
  [{ trading: { PERIOD: 19 }, upcoming: [marked(19), marked(20), marked(21)] }, 1],
  [{ trading: { PERIOD: 21 }, scoring: [{ PERIOD: 18 }, marked(19)], upcoming: [marked(20), marked(21)] }, 3],
  [{ trading: { PERIOD: 18 }, scoring: { PERIOD: 17 }, upcoming: [{ PERIOD: 18 }, marked(19)] }, false],
])('finds the playoff round that lineups are set for: %o', (calendar, round) => {
  expect(gameWith(calendar).isPlayoffs()).toBe(round)
})

it.each<[Partial<GameRecord>, number | string | undefined, number | boolean]>([
  [{ trading: { PERIOD: 21, playoffs: 3 } }, '20', 2],
  [{ trading: { PERIOD: 21, playoffs: 3 } }, 18, false],
  [{ trading: { PERIOD: 12, playoffs: '-' } }, 15, false],
  // The week is in the playoffs, but the calendar doesn't tell in which round.
  [{ trading: { PERIOD: 21 }, scoring: marked(19) }, 20, true],
  [{ trading: { PERIOD: 21 }, scoring: marked(19) }, 18, false],
  [{ trading: { PERIOD: 21 }, scoring: marked(19) }, undefined, true],
  [{ trading: { PERIOD: 21, playoffs: 3 }, scoring: [marked(19), marked(20)] }, undefined, 2],
])('finds the playoff round of any week: %o, %s', (calendar, week, round) => {
  expect(gameWith(calendar).isInPlayoffs(week)).toBe(round)
})

it.each([
  ['Y', 6, true, 6],
  ['N', 5, false, false],
  [undefined, [5, 6], false, 6],
])(
  'knows whether trades are free, and made during play: FREE %s, period %s scored',
  (FREE, scored, ...answers) => {
    const scoring = [scored].flat().map((PERIOD) => window(-1, 1, { PERIOD }))
    const game = gameWith({ trading: window(-1, 1, { PERIOD: 6, FREE }), scoring })
    expect([game.isFreeTrading(), game.isFlexTrading()]).toEqual(answers)
  },
)

it('opens the next window of the calendar by itself, and then asks the server for the one after it', async () => {
  startGameServer('closing')
  const game = useGameService()
  await game.load()
  const record = game.getDetails()
  expect(game.isTrading()).toBe(13)

  vi.setSystemTime(Date.now() + 0.5 * HOUR)
  expect(game.hasExpired()).toBe(true)
  expect(game.isTrading()).toBe(false)
  expect(game.isScoring()).toBe(13)
  expect(record.upcoming).toBeUndefined()

  vi.setSystemTime(Date.now() + 4.5 * DAY)
  expect(game.isTrading()).toBe(14)
  expect(record).toMatchObject({ trading: { PERIOD: '14' } })
  expect(record.next).toBeUndefined()
})

it('changes the record in place, announces new dates once, and keeps the record when the game is canceled', async () => {
  const server = startGameServer('off-season')
  const game = useGameService()
  const record = game.getDetails()
  const changed = vi.fn()
  listen('event:game', changed)
  await Promise.all([game.load(), game.load()])
  expect(server.sent).toHaveLength(1)
  await game.load()
  expect(changed).toHaveBeenCalledTimes(1)

  server.replies['registerform.cgi'] = { game: { registration: { ...window(-1, 1), packages: { id: 1 } } } }
  await game.load()
  expect(changed).toHaveBeenCalledTimes(2)
  expect(record.registration).toMatchObject({ packages: [{ id: 1 }] })
  expect(record.scoring).toBeUndefined()

  server.replies['registerform.cgi'] = { current: day(0) }
  await expect(game.load()).rejects.toThrow('Game canceled.')
  expect(game.isRegistration()).toBe(true)
})

it.each([
  ['no answer', { fault: 'dropped' as const }],
  ['an empty reply', { fault: 'empty' as const }],
  ['a refusal', { reply: { error: 'Busy.' } }],
])(
  'asks again until the calendar is known, after %s',
  async (_, { fault, reply }: { fault?: 'dropped' | 'empty'; reply?: object }) => {
    vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] })
    const server = startGameServer('off-season')
    const game = useGameService()
    useSettingsService().started = true
    const arrived = vi.fn()
    listen('event:game', arrived)
    server.trouble.with = () => fault
    if (reply) server.replies['registerform.cgi'] = reply
    broadcast('app:started')
    await vi.advanceTimersByTimeAsync(0)
    expect([game.isKnown(), server.sent.length, arrived.mock.calls.length]).toEqual([false, 1, 0])

    delete server.trouble.with
    delete server.replies['registerform.cgi']
    await vi.advanceTimersByTimeAsync(10_000)
    expect([game.isKnown(), server.sent.length, arrived.mock.calls.length]).toEqual([true, 2, 1])
    await vi.advanceTimersByTimeAsync(HOUR)
    expect(server.sent).toHaveLength(2)
  },
)

it('an old calendar is unknown once all of its weeks are over, though sign-ups stay open', async () => {
  startGameServer('live')
  const game = useGameService()
  await game.load()
  vi.setSystemTime(Date.now() + 5 * DAY)
  expect(game.isKnown()).toBe(true)
  vi.setSystemTime(Date.now() + 9 * DAY)
  expect([game.isKnown(), game.isRegistration()]).toEqual([false, true])
})

it('requests upgrade offers for each team, but not again for a team without any', async () => {
  const server = startGameServer()
  const game = useGameService()
  await game.load()
  const offer = (id: number) => ({ registration: { package: { id }, country: 'GB' } })
  Object.assign(server.replies, { '/101/upgrade/': offer(1), '/202/upgrade/': offer(2) })
  server.replies['/303/upgrade/'] = { error: 'Busy.' }

  const late = server.holdReplies()
  const first = game.getUpgradePackages({ id: 101 })
  await Promise.resolve()
  const second = game.getUpgradePackages({ id: 202 })
  late()
  expect(await first).toEqual({ package: [{ id: 1 }], country: 'GB' })
  expect(await second).toEqual({ package: [{ id: 2 }], country: 'GB' })
  expect(game.getDetails().registration!.upgrades).toEqual(await second)

  await expect(game.getUpgradePackages({ id: 303 })).rejects.toThrow('Busy.')
  server.replies['/303/upgrade/'] = { error: 'Registration not available.' }
  await expect(game.getUpgradePackages({ id: 303 })).rejects.toThrow('Registration not available.')
  const asked = server.sent.length
  await expect(game.getUpgradePackages({ id: 303 })).rejects.toThrow('Registration not available.')
  expect(await game.getUpgradePackages({ id: 101 })).toMatchObject({ package: [{ id: 1 }] })
  expect(server.sent).toHaveLength(asked)
})
