/*
 * Tests the live feed service against a simulated game server: what it requests, shares, keeps,
 * marks as old or refuses. `playAs` signs in a user with a team and returns the server's data, the
 * list of sent requests and the replies, which a test can replace or hold back. Tests then move
 * the clock or switch the connection to see whether the next call uses the stored feed or sends a
 * request.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { MINUTE } from '@/app/clock/calendar'
import { broadcast } from '@/app/events'
import { Outdated } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useLoginService } from '@/components/login/LoginService'
import { playAs } from '../../../tests/playAs'
import { useLiveStatsService } from './LiveStatsService'

const FEED = 'livestats.cgi'

beforeEach(() => {
  // Only the date is faked. Real timers keep running, so replies that need one still arrive.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-06-12T14:05:00') })
  // Vitest runs a function returned from `beforeEach` as the cleanup after each test.
  return () => vi.useRealTimers()
})

const later = (ms: number) => vi.setSystemTime(Date.now() + ms)

describe('the matchup while it is played', () => {
  it("is requested once for all screens, and updates the team's points", async () => {
    const { sent, record } = await playAs('rowan', '1501')
    const { points } = record()
    // The team's record still has the points of an hour ago.
    record().points = { week: points!.week! - 1000, total: points!.total! - 1000 }
    const { findByTeamId } = useLiveStatsService()
    // Both calls mean the same feed: 1501 is the selected team and 12 the week being scored, so
    // they get the same key. Even the forced call joins the request under way, and the third call
    // below is served from the store.
    const [feed, same] = await Promise.all([findByTeamId(), findByTeamId('1501', 12, true)])
    await findByTeamId()

    expect(sent.map(({ fields }) => fields.week)).toEqual(['12'])
    expect(same).toEqual(feed)
    expect(feed).toMatchObject({ week: 12, isOld: false, event: [{ status: 'Round 2' }] })
    expect(feed.teams.map(({ teamid, roster }) => [teamid, roster.length])).toEqual([
      ['1501', 6],
      ['1502', 6],
    ])
    expect(feed.player.find(({ id }) => id === '33010')).toMatchObject({
      name: 'Marsh, Alden',
      photo: '/golf/images/playerphotos/7/small/33010.jpg',
      salary: expect.any(Number),
    })
    // These are the points from before the 1000 was taken off, so the feed must have written them
    // back.
    expect(record().points).toEqual(points)
  })

  it('is marked as old when the server no longer answers', async () => {
    const { replies, sent } = await playAs('rowan', '1501')
    const { findByTeamId } = useLiveStatsService()
    const feed = await findByTeamId()
    replies[FEED] = new Error('No network')
    // The forced request fails and the stored feed is returned. It isn't old yet, because the
    // clock has not moved since it arrived.
    expect((await findByTeamId(undefined, 12, true)).isOld).toBe(false)
    later(1000)
    useSettingsService().setOnline(false)
    expect(await findByTeamId()).toEqual({ ...feed, isOld: true })
    useSettingsService().setOnline(true)
    // Now 16 seconds have passed, so the feed has expired. The app asks again, gets the error and
    // falls back on the stored feed.
    later(15_000)
    expect(await findByTeamId()).toEqual({ ...feed, isOld: true })
    useSettingsService().setOnline(false)
    expect(await findByTeamId()).toEqual({ ...feed, isOld: true })
    // The first request, the forced one and the one after 16 seconds. The offline calls send
    // nothing.
    expect(sent).toHaveLength(3)
    await expect(findByTeamId('1502')).rejects.toThrow('No live stats available.')
  })

  // A text in the last column is the expected error; an object is the expected part of the feed. A
  // single object in a reply, such as one player, is read as a list of one.
  it.each<[string, object, object | string]>([
    ['has ended', { error: 'Sorry, NO LIVE STATS for you.' }, { event: [], teams: [] }],
    ['fails', { error: 'Try again.' }, 'Try again.'],
    ['is about another week', { week: 11, player: { RPPLAYERID: 1 } }, 'No live stats available.'],
    ['came without points', { teams: { teamid: 1, roster: { playerid: 7 } } }, { teams: [] }],
    [
      'came without a lineup',
      {
        player: { RPPLAYERID: 7, total: '-' },
        teams: [{ teamid: 1 }, { teamid: 2, roster: { playerid: 7 } }],
      },
      { player: [{ id: 7, total: undefined }], teams: [{ teamid: 2, roster: [{ playerid: 7 }] }] },
    ],
  ])('gives correct data or an error when the feed %s', async (_, reply, expected) => {
    const { replies, record } = await playAs('rowan', '1501')
    const { points } = record()
    replies[FEED] = reply
    const answer = useLiveStatsService().findByTeamId()
    if (typeof expected === 'string') await expect(answer).rejects.toThrow(expected)
    else expect(await answer).toMatchObject(expected)
    // None of these replies may change the points in the team's record.
    expect(record().points).toEqual(points)
  })

  it('is dropped when another team or member has been selected meanwhile', async () => {
    const { holdReplies, sent } = await playAs('premium', '1513')
    const login = useLoginService()
    const { findByTeamId } = useLiveStatsService()
    // The reply is held until `release`, so that the team changes while the first request is still
    // waiting. The answer then belongs to a team that is no longer selected, and is rejected.
    let release = holdReplies(FEED)
    const first = findByTeamId()
    login.setTeam('1543')
    const second = findByTeamId()
    release()
    await expect(first).rejects.toThrow(Outdated)
    expect((await second).teams.map(({ teamid }) => teamid)).toContain('1543')

    // Ages the stored feed, so that the next call has to send a request that can be held.
    later(MINUTE)
    release = holdReplies(FEED)
    const late = findByTeamId()
    login.logout()
    release()
    await expect(late).rejects.toThrow(Outdated)
    await playAs('premium', '1543')
    sent.length = 0
    useSettingsService().setOnline(false)
    // Offline, only a stored feed could answer. The error shows that neither the earlier feed of
    // 1543 nor the late reply is still there.
    await expect(findByTeamId()).rejects.toThrow('No live stats available.')
  })
})

it.each([
  // User and team; another team whose scores are shown; access to the matchup; access to a tournament.
  ['rowan', '1501', undefined, true, true],
  ['three', '1540', undefined, false, true],
  ['basic', '1602', undefined, false, true],
  ['basic', '1571', undefined, false, false],
  ['premium', '1513', '1543', true, true],
  ['three', '1509', '1540', false, true],
])('is only for teams with access: %s with %s, shown %s', async (user, team, shown, matchup, tournament) => {
  const { world } = await playAs(user, team)
  const { findByTeamId, findByEventId } = useLiveStatsService()
  const event = world.periods[11]!.tournaments[0]!
  // Any other error counts as access, since the call got past the check of the team's rights.
  const may = (answer: Promise<object>) =>
    answer.then(
      () => true,
      (reason) => reason.message !== 'Access denied.',
    )
  expect([await may(findByTeamId(shown)), await may(findByEventId(event, 12, shown))]).toEqual([
    matchup,
    tournament,
  ])
})

it('follows one tournament, and keeps its feed for half an hour after the end', async () => {
  const { world, sent, replies } = await playAs('rowan', '1501')
  const { findByEventId } = useLiveStatsService()
  const id = world.periods[11]!.tournaments[0]!
  const { event, player } = await findByEventId(id)
  expect(event).toMatchObject({ id, status: 'Round 2', location: expect.any(String) })
  expect(player.length).toBeGreaterThan(100)

  replies[FEED] = { event: [{ EVENT_ID: 1 }, { EVENT_ID: id, STATUS: 'Finished' }] }
  // Makes the first feed expire, so that the reply with the finished tournament is fetched.
  later(16_000)
  expect((await findByEventId(id)).event).toMatchObject({ status: 'Finished' })
  // A feed of a finished tournament lasts 30 minutes, so after 29 it is served without a third
  // request.
  later(29 * MINUTE)
  expect((await findByEventId(id)).isOld).toBe(false)
  expect(sent).toHaveLength(2)
})

it('locks golfers who have begun to play, while lineups may still change', async () => {
  const { world } = await playAs('rowan', '1501', 'flex')
  const { filter } = useLiveStatsService()
  const field = world.tournaments.get(world.periods[11]!.tournaments[0]!)!.field
  const resting = [...world.golfers.keys()].find((id) => !field.includes(id))!
  // Every lock starts out wrong for someone: the field is open, and the golfer who isn't playing
  // is locked. The service must therefore change locks in both directions.
  const golfers = [...field, resting].map((id) => ({ id, locked: id === resting }))
  expect(await filter(golfers)).toBeGreaterThan(1)
  const started = golfers.filter(({ locked }) => locked).length
  expect(started).toBeLessThan(field.length)
  expect(golfers.at(-1)!.locked).toBe(false)
  // The locks already match the feed, so a second run counts no changes.
  expect(await filter(golfers)).toBe(0)

  broadcast('app:paused')
  useSettingsService().paused = true
  // While the app is paused, the check for live scores throws. `filter` catches that and returns
  // 0, leaving a lock that it would otherwise have removed.
  expect(await filter([{ id: resting, locked: true }])).toBe(0)
})
