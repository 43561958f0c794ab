/*
 * Checks the service that fetches matchups and tournaments: which request it sends, how it tidies
 * up a reply, how long it keeps a report, and when it falls back on a kept one or rejects. The
 * tests run against a simulated server, where `sent` logs the requests and an entry in `replies`
 * replaces the answer for a path. Time passes only through `later`, so the age of a cached report
 * is exact. Some tests also compare the report with the live feed or the stored team record, which
 * must agree with it.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { HOUR, MINUTE } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { useLiveStatsService } from '@/components/live/LiveStatsService'
import { useLoginService } from '@/components/login/LoginService'
import { useTeamService } from '@/components/team/TeamService'
import { setLineup, lineupOf } from '../../../../local/service/world/lineups'
import { playAs } from '../../../../tests/playAs'
import { useBoxscoreService } from './BoxscoreService'

const BOXSCORE = '/boxscore/12/'

// Only the date is faked. Real timers keep running, so nothing here has to advance them.
beforeEach(() => {
  // The cache expires at night, when the server makes new reports. So run the tests at a fixed time of day.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-06-12T14:05:00') })
  return () => vi.useRealTimers()
})

const later = (ms: number) => vi.setSystemTime(Date.now() + ms)

/** Returns how many minutes pass until the same call sends another request. */
async function minutesKept(sent: unknown[], call: () => Promise<unknown>): Promise<number> {
  // The first call fills the cache, so that the loop measures only how long its report is kept.
  await call()
  // Setting the length empties the same array that the server keeps writing to. A new array would
  // stay empty.
  sent.length = 0
  // The result is a multiple of 10, rounded up: a report kept for 25 minutes would give 30. A call
  // that isn't cached at all gives 0.
  for (let minutes = 0; ; minutes += 10) {
    await call()
    if (sent.length) return minutes
    later(10 * MINUTE)
  }
}

describe('a matchup', () => {
  it('has both lineups and the league, with the same points as the live feed', async () => {
    const { sent, record } = await playAs('rowan', '1501')
    const { getBoxscore, hasExpired } = useBoxscoreService()
    // Nothing has been fetched yet, and a missing report counts as expired.
    expect(hasExpired()).toBe(true)
    const { boxscore, league } = await getBoxscore()
    // The report was fetched without arguments but is found under week 12 and the own team, so the
    // defaults are filled in before it is stored.
    expect(hasExpired(12, '1501')).toBe(false)
    const [own, rival] = boxscore!.team
    expect(boxscore).toMatchObject({ week: 12, playoffs: 0 })
    expect(own!.roster!.map(({ id }) => id)).toEqual(['B1', 'B2', 'B3', 'B4', 'B5', 'B6'])
    // The team's record, which My Teams shows, has to hold the same points as the report.
    expect(own!.total).toBe(record().points!.week)
    expect(league!.teams.find(({ id }) => id === rival!.id)).toMatchObject({
      opponent: own!.id,
      total: rival!.total,
      disqualified: false,
    })
    // The feed has to list the same teams in the same order, since `toEqual` compares arrays by
    // position.
    const { scoreboard } = await useLiveStatsService().findByTeamId()
    expect(scoreboard).toEqual(league!.teams.map(({ id, total }) => ({ teamid: id, total })))

    await getBoxscore(5, '1502')
    // Without the league's address the service can't build a path from it. It then calls the
    // script and passes league, team, week and rival as fields.
    Object.assign(useGameService().getDetails(), { url: undefined })
    await getBoxscore(7, '1503')
    const asked = sent.filter(({ path }) => path.includes('boxscore'))
    expect(asked.map(({ path }) => path)).toEqual([
      '/golf/razevivez/team/1501/boxscore/12/',
      '/golf/razevivez/team/1501/boxscore/5/1502/',
      '/scripts/boxscore.cgi',
    ])
    expect(asked[2]!.fields).toMatchObject({ game: '40', teamid: '1501', week: '7', rteamid: '1503' })
    await expect(getBoxscore(5, '..')).rejects.toThrow('No boxscore available.')
  })

  it('has the current lineup, even if it was cached before a trade', async () => {
    const { world, sent } = await playAs('rowan', '1501', 'flex')
    const { getBoxscore } = useBoxscoreService()
    const golfers = async () =>
      (await getBoxscore()).boxscore!.team[0]!.roster!.map(({ player }) => player?.id)
    const lineup = lineupOf(world, '1501', 12)
    expect(await golfers()).toEqual(lineup)

    // The first golfer is replaced, the second place is left empty and the other four stay.
    const traded = ['33012', '', ...lineup.slice(2)]
    setLineup(world, '1501', 12, traded)
    later(MINUTE)
    // This fetches only the roster. The boxscore stays in the cache, and the new lineup has to be
    // worked into it.
    await useTeamService().getRoster(true)
    // An empty place remains in the lineup, without a player, so the others keep their positions.
    expect(await golfers()).toEqual(traded.map((id) => id || undefined))
    // The report is as new as the lineup (`arrived`), so that older live feeds can't undo the trade. Its points are
    // older (`pointsAt`).
    const { arrived, pointsAt } = await getBoxscore()
    // The report was fetched one minute before the roster. `arrived` moves on to the roster's time
    // while `pointsAt` stays, hence the difference of one minute.
    expect(arrived - pointsAt!).toBe(MINUTE)
    const [first, , third] = (await getBoxscore()).boxscore!.team[0]!.roster!
    // The new golfer has no points, because the cached report didn't include him in this lineup.
    // The third golfer wasn't traded and is still in third place.
    expect([first!.total, third!.player?.id]).toEqual([undefined, lineup[2]])
    // All the calls so far were served by one request, so the trade came from the roster and not
    // from a new report.
    expect(sent.filter(({ path }) => path.endsWith(BOXSCORE))).toHaveLength(1)

    // The golfers were traded back on another device. This device still has the lineup from before, which is older
    // than the report.
    setLineup(world, '1501', 12, lineup)
    later(MINUTE)
    // The third argument asks for a new report although the cached one is still valid.
    await getBoxscore(12, undefined, true)
    expect(await golfers()).toEqual(lineup)
  })

  it('is the one of the selected team and of the period that was asked for, also from the cache', async () => {
    const { sent } = await playAs('premium', '1513', 'overlap')
    for (const isCached of [false, true]) {
      sent.length = 0
      for (const [team, week] of [
        ['1513', 19],
        ['1543', 19],
        ['1543', 20],
      ] as const) {
        // Both teams belong to the same member. A cache that ignored the team or the week would
        // return the wrong report on the second pass.
        useLoginService().setTeam(team)
        const { boxscore } = await useBoxscoreService().getBoxscore(week)
        const feed = await useLiveStatsService().findByTeamId(undefined, week)
        expect([boxscore!.week, boxscore!.team.map(({ id }) => id)]).toEqual([week, [team]])
        expect([feed.week, feed.teams.map(({ teamid }) => teamid)]).toEqual([week, [team]])
      }
      // On the first pass, three pairs of team and week each need a boxscore and a live feed,
      // which makes 6 requests. On the second pass everything comes from the cache.
      expect(sent).toHaveLength(isCached ? 0 : 6)
    }
  })

  it('of another team doesn’t change the points of the own team in My Teams', async () => {
    const { record } = await playAs('rowan', '1501', 'playoffs-2')
    const { getBoxscore } = useBoxscoreService()
    await getBoxscore()
    // The copy is needed because the record could be changed in place, and then the comparison
    // below would compare it with itself.
    const points = { ...record().points }
    await getBoxscore(undefined, '1502')
    expect(record().points).toEqual(points)
  })

  it('comes from the cache while the server can’t be reached', async () => {
    const { replies } = await playAs('rowan', '1501')
    const { getBoxscore } = useBoxscoreService()
    const report = await getBoxscore()
    replies[BOXSCORE] = new Error('No network')
    // Nine hours is longer than the 240 minutes for which a report is kept, so this one has
    // expired. It is still better than an error.
    later(9 * HOUR)
    expect(await getBoxscore(12, undefined, true)).toEqual(report)
    useSettingsService().setOnline(false)
    expect(await getBoxscore()).toEqual(report)
    // Week 11 was never fetched, so there is no report to fall back on and the call rejects.
    await expect(getBoxscore(11)).rejects.toThrow('No boxscore available.')
  })

  it('is empty, without an error, before the server has a report', async () => {
    const { replies } = await playAs('rowan', '1501')
    // This error comes together with `member`. An error without it makes the call reject, as in
    // the first case of the table below.
    replies[BOXSCORE] = { error: 'Sorry, no reports.', member: { token: 'tk' } }
    expect(await useBoxscoreService().getBoxscore()).toEqual({ arrived: Date.now() })
  })

  // A text in the last column is the message of the expected rejection, and an object is the part
  // of the report that must match. In the last case a single object stands where a list is
  // expected and becomes a list of one. Numbers come as text: '12.5' becomes 12.5 and '-' becomes
  // undefined.
  it.each<[string, object, object | string]>([
    ['is refused', { error: 'League closed.' }, 'League closed.'],
    ['belongs to other teams', { boxscore: { team: { id: 7 } } }, 'No boxscore available.'],
    [
      'comes in other forms',
      {
        boxscore: {
          week: '12',
          team: {
            id: 1501,
            total: '12.5',
            disqualified: 'yes',
            roster: {
              id: 'B1',
              total: '-',
              player: { id: 7, status: [{ name: 'Benchsafe' }, { name: 'Injured', headline: 'Out' }] },
            },
          },
        },
        league: { teams: { id: 1501, opponent: { id: 1502 }, disqualified: 'T' } },
      },
      {
        boxscore: {
          week: 12,
          team: [
            {
              total: 12.5,
              disqualified: true,
              roster: [{ total: undefined, player: { status: { protected: true, injured: 'Out' } } }],
            },
          ],
        },
        league: { teams: [{ opponent: 1502, disqualified: false }] },
      },
    ],
  ])('%s', async (_, reply, expected) => {
    const { replies } = await playAs('rowan', '1501')
    replies[BOXSCORE] = reply
    const report = useBoxscoreService().getBoxscore()
    if (typeof expected === 'string') await expect(report).rejects.toThrow(expected)
    else expect(await report).toMatchObject(expected)
  })

  // The last column is in minutes. The same week 12 is kept for 240 minutes in one scene but for
  // only 30 when the report is late, so that a late one is picked up soon.
  it.each([
    ['live', 12, 240],
    ['report-late', 12, 30],
    ['live', 3, 240],
  ])('is cached until the next report: %s, week %d', async (scene, week, minutes) => {
    const { sent } = await playAs('rowan', '1501', scene)
    expect(await minutesKept(sent, () => useBoxscoreService().getBoxscore(week))).toBe(minutes)
  })
})

describe('a tournament', () => {
  it('comes with its golfers', async () => {
    const { world, replies, sent } = await playAs('three', '1540')
    const { getEvent } = useBoxscoreService()
    const id = world.periods[11]!.tournaments[0]!
    // No week is passed, so the current one is used. The path checked below contains week 12.
    const { week, event, player } = await getEvent(id)
    expect([week, event.id]).toEqual([12, id])
    expect(player).toHaveLength(world.tournaments.get(id)!.field.length)
    expect(sent[0]!.path).toBe(`/golf/razevivez/schedule/12/${id}`)

    // The reply holds event 7 although 8 was asked for. The mismatch decides the message, not the
    // error text in the reply.
    replies['/schedule/12/8'] = { error: 'Access denied.', event: [{ id: 7 }] }
    await expect(getEvent(8)).rejects.toThrow('Event not found.')
    replies['/schedule/12/9'] = {
      event: { id: 9 },
      player: [
        { id: 1, salary: '-', total: '12.5', stats: { name: 'Points', value: '3' } },
        { name: 'No id' },
      ],
    }
    // The player without an id is dropped, the unreadable salary is left out, and the single
    // statistic becomes a list of one. The id '9' also matches the number 9 in the reply.
    expect((await getEvent('9')).player).toEqual([
      { id: 1, total: 12.5, stats: [{ name: 'Points', value: 3 }] },
    ])
  })

  it.each([
    ['runs', 'Round 2', undefined, 30],
    ['has just ended', 'Finished', -20, 10],
    ['ended before', 'Finished', -120, 240],
  ])('is requested again after a while when it %s', async (_, status, ended, minutes) => {
    const { replies, sent } = await playAs('rowan', '1501')
    // A running tournament has no end, so `finished` stays undefined. For the others, -20 means
    // that it ended 20 minutes ago.
    const finished = ended && useDateService().format(new Date(Date.now() + ended * MINUTE), 'iso')
    replies['/schedule/12/7'] = { event: { id: 7, status, finished } }
    // A tournament that has just ended is asked for again soonest, after 10 minutes. Two hours
    // after its end the report is kept for 240.
    expect(await minutesKept(sent, () => useBoxscoreService().getEvent(7))).toBe(minutes)
  })
})
