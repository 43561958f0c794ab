/*
 * Checks how reports are loaded, cached and carried over into the member's record of the team,
 * against a simulated server whose replies can be replaced, held back or made to fail. `playAs`
 * comes first, since loading needs a selected team. The requests collect in `sent`, so an empty
 * list shows that the cache has answered. `record` gives the stored entry itself, which tests can
 * prepare as well as read.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { HOUR, MINUTE } from '@/app/clock/calendar'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useLoginService } from '@/components/login/LoginService'
import { Season } from '../../../../local/service/world/standings'
import { playAs } from '../../../../tests/playAs'
import { useLiveStandingsService } from './LiveStandingsService'
import { useStandingsService } from './StandingsService'

beforeEach(() => {
  // Only `Date` is replaced and it stands still, so reports age just when a test sets the time.
  // Other timers run as usual.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-06-12T14:05:00') })
  return () => vi.useRealTimers()
})

it('has the same figures in the league, the best 100 and the schedule', async () => {
  const { sent, record } = await playAs('rowan', '1501')
  const { getStandings, getWeekly, getSchedule, getTeamRecord, hasExpired } = useStandingsService()
  const { standings } = await getStandings()
  const row = standings!.teams.find(({ id }) => id === '1501')!
  const { standings: best, individual } = await getWeekly()
  const { matchups, latest } = await getSchedule()

  expect([standings!.week, best!.week, standings!.teams.length, best!.teams.length]).toEqual([
    12, 12, 32, 100,
  ])
  expect(individual).toMatchObject({ id: '1501', week: row.week, total: row.total })
  expect(matchups[11]).toMatchObject({ period: 12, total: row.week, opponent: { id: row.opponent } })
  expect(latest).toEqual({ wins: row.wins, losses: row.losses, ties: row.ties, total: row.total })
  // The weekly report has two places for the team: `rank` is the one in that week, and `overall`
  // becomes `number`. The league's table fills the other two.
  expect(record()).toMatchObject({
    week: 12,
    points: { week: row.week, total: row.total },
    rank: { league: row.rank, division: row.divrank, number: individual!.overall, week: individual!.rank },
  })

  // Asks for week 12 by number, which has another cache key than `getStandings()` without a week.
  // Hence the fourth request below, although the figures are the same.
  expect(await getTeamRecord()).toEqual(row)
  await getStandings(5)
  await getStandings(true)
  // Without a week, `hasExpired('week')` looks up the scored week, 12, which was loaded. Week 11
  // never was, so it counts as expired.
  expect([hasExpired(), hasExpired('standings', 5), hasExpired('week'), hasExpired('week', 11)]).toEqual([
    false,
    false,
    false,
    true,
  ])
  const asked = sent.map(({ path, fields: { week, _ } }) => [path.split('1501')[1], week, !!_])
  expect(asked).toEqual([
    ['/standings/', undefined, false],
    ['/week/12/', undefined, false],
    ['/matchup/', undefined, false],
    ['/standings/', '12', false],
    ['/standings/', '5', false],
    ['/standings/', undefined, true],
  ])
})

it.each([
  ['the current week', 12, 12, 7],
  ['the first report of a week', 11, 12, 7],
  ['a past week', 12, 11, 3],
])("updates the team's places from %s", async (_, known, week, place) => {
  const { replies, record } = await playAs('rowan', '1501')
  Object.assign(record(), { week: known, rank: { league: 3, division: 1 } })
  // The reader has to cope with a single object instead of a list, and with numbers in strings.
  // The dash in `divrank` leaves the known division place, 1, as it is.
  const row = { id: 1501, rank: String(place === 3 ? 9 : 7), divrank: '-', overall: '-' }
  replies['/standings/'] = { standings: { week: String(week), teams: row } }
  const { standings } = await useStandingsService().getStandings()
  expect(standings!.teams).toHaveLength(1)
  // Place 9 from week 11 must not replace the 3 known for week 12. A report of week 12 brings its
  // 7, and moves a record of week 11 on to 12.
  expect(record()).toMatchObject({ week: 12, rank: { league: place, division: 1 } })
})

it.each([
  ['until the next ones', 'live', 12, 240],
  ['for half an hour, while the server still has those of the week before', 'report-late', 12, 30],
  ['of an old week until the night', 'live', 11, 240],
])('keeps reports %s', async (_, scene, week, minutes) => {
  const { sent } = await playAs('rowan', '1501', scene)
  const { getStandings, getWeekly, getSchedule, hasExpired } = useStandingsService()
  const load = async () => {
    sent.length = 0
    await getStandings(week)
    await getWeekly(week)
    await getSchedule()
    return sent.length
  }
  expect(await load()).toBe(3)
  // One minute before the end, and below one minute after it: with 30 minutes, nothing is sent at
  // 29 and all three requests at 31.
  vi.setSystemTime(Date.now() + (minutes - 1) * MINUTE)
  expect([await load(), hasExpired('standings', week), hasExpired('week', week)]).toEqual([0, false, false])
  vi.setSystemTime(Date.now() + 2 * MINUTE)
  // The order counts: `load` puts fresh copies into the cache, so `hasExpired` has to be asked
  // before it.
  expect([hasExpired('standings', week), hasExpired('week', week), await load()]).toEqual([true, true, 3])
})

it('finds the team’s row in the standings of a past week, and in the latest ones for a week to come', async () => {
  const { world } = await playAs('rowan', '1501')
  const { getTeamRecord } = useStandingsService()
  const season = new Season(world)
  // Week 14 is cut down to the current week, 12, so the second total is that of week 12.
  const totals = [(await getTeamRecord('1502', 5))!.total, (await getTeamRecord('1502', 14))!.total]
  expect(totals).toEqual([season.total('1502', 5), season.total('1502', 12)])
})

it.each([
  ['only the member’s own team', [{ id: 1501 }], false],
  ['another team', [{ id: 1501 }, { id: 1601 }], true],
])(
  'knows that a member has buddies if their list has %s, also after a restart',
  async (_, teams, expected) => {
    const { replies } = await playAs('rowan', '1501')
    replies['/standings/'] = { standings: { week: 12, teams }, buddies: { teams } }
    await useStandingsService().getStandings()
    expect(useStandingsService().hasBuddies).toBe(expected)
    // A new Pinia builds the stores anew, so the flag can only come from the value kept in the
    // cache.
    setActivePinia(createPinia())
    expect(useStandingsService().hasBuddies).toBe(expected)
  },
)

it('has the league of the selected team, also from the cache and in the live feed', async () => {
  const { sent } = await playAs('premium', '1513')
  for (const isCached of [false, true]) {
    sent.length = 0
    for (const team of ['1513', '1543']) {
      useLoginService().setTeam(team)
      const replies = [
        await useStandingsService().getStandings(),
        await useLiveStandingsService().findByLeagueId(),
      ]
      for (const { standings } of replies) expect(standings!.teams.map(({ id }) => id)).toContain(team)
    }
    // Two teams times two services make four requests. The second pass sends none, yet finds each
    // team in its own league, as the key of the standings contains the team id.
    expect(sent).toHaveLength(isCached ? 0 : 4)
  }
})

it('brings no points of the running week into My Teams for a Basic team', async () => {
  const { record } = await playAs('basic', '1541')
  // Kept as text, because a change would also show in the object itself and the comparison would
  // prove nothing.
  const known = JSON.stringify(record())
  const { individual } = await useStandingsService().getWeekly(12)
  expect(individual!.week).toBeGreaterThan(0)
  expect(JSON.stringify(record())).toBe(known)
})

it('shows the forced reply, even if an earlier request is answered after it', async () => {
  const { replies, sent, holdReplies } = await playAs('rowan', '1501')
  const { getStandings } = useStandingsService()
  const table = (name: string) => ({ standings: { week: 12, name, teams: [] } })
  const answered = (count: number) => vi.waitFor(() => expect(sent).toHaveLength(count))

  replies['/standings/'] = table('before')
  const releaseSlow = holdReplies('/standings/')
  const slow = getStandings()
  await answered(1)
  replies['/standings/'] = table('now')
  const releaseForced = holdReplies('/standings/')
  const forced = getStandings(true)
  await answered(2)
  releaseForced()
  const reports = [await forced]
  // The slow request has number 1, the forced one 2. As 2 has been answered by now, `load` drops
  // the late reply and returns the cached report, so even `slow` gives `now`.
  releaseSlow()
  reports.push(await slow, await getStandings())
  expect(reports.map(({ standings }) => standings!.name)).toEqual(['now', 'now', 'now'])
})

it('returns cached standings when the server fails, and does not cache the failure', async () => {
  const { replies } = await playAs('rowan', '1501')
  const { getStandings, getWeekly } = useStandingsService()
  const report = await getStandings()
  replies['/standings/'] = { error: 'Closed for repairs.' }
  await expect(getStandings(true)).rejects.toThrow('Closed for repairs.')
  replies['/standings/'] = new Error('No network')
  // Five hours exceed the longest lifetime tested above, 240 minutes. The call therefore tries the
  // server, fails and falls back to the stale copy.
  vi.setSystemTime(Date.now() + 5 * HOUR)
  expect(await getStandings()).toEqual(report)
  // The best 100 were never loaded in this test, so there is no copy to fall back on.
  useSettingsService().setOnline(false)
  await expect(getWeekly()).rejects.toThrow('No week reports available.')
  useLoginService().logout()
  await expect(getStandings()).rejects.toThrow('Not logged in.')
})
