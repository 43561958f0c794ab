/*
 * Runs the live standings service against a simulated server while week 12 is being scored.
 * `playAs` signs a member in with one team and hands back the requests sent, the team's record and
 * ways to replace or delay replies, so each test changes the server's side and then looks at what
 * the service returns. The cases cover agreement with the ordinary reports, odd replies, a change
 * of team during a request, and a server that stops answering.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { MINUTE } from '@/app/clock/calendar'
import { Outdated } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useLoginService } from '@/components/login/LoginService'
import { playAs } from '../../../../tests/playAs'
import { useLiveStandingsService } from './LiveStandingsService'
import { useStandingsService } from './StandingsService'

const FEED = 'livestandings.cgi'

beforeEach(() => {
  // Only `Date` is faked. It stands still until a test moves it, while real timers keep
  // `vi.waitFor` going.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-06-12T14:05:00') })
  return () => vi.useRealTimers()
})

it('has the same figures as the reports, under the same names', async () => {
  const { sent, record } = await playAs('rowan', '1501')
  const { getStandings, getWeekly } = useStandingsService()
  const { findByLeagueId, findByWeek } = useLiveStandingsService()
  // The third call names week 12, which the first finds by default. Both have the same cache key
  // and share a request, even with `force`, so three calls send two requests.
  const [league, best] = await Promise.all([findByLeagueId(), findByWeek(), findByLeagueId(12, true)])
  expect(sent.map(({ fields }) => fields.week)).toEqual([undefined, '12'])
  // Copied once the live feeds are in, because the last line expects the reports to leave the same
  // values in the record.
  const known = { ...record() }

  const { standings } = await getStandings()
  const { standings: week, individual } = await getWeekly()
  const row = (teams: { id: unknown }[]) => teams.find(({ id }) => id === '1501')
  expect(row(standings!.teams)).toMatchObject(row(league.standings!.teams)!)
  expect(individual).toMatchObject(best.own!)
  expect(week!.teams.map(({ id }) => id)).toEqual(best.standings!.teams.map(({ id }) => id))
  expect(best.event).toHaveLength(1)
  expect(record()).toEqual(known)
})

// A string as the last item is the error to expect, an object the part of the feed that must
// match. 'no standings' counts as an empty feed for the week asked for, but other errors are
// thrown. In the last case a single team becomes a list, '12.5' becomes a number, and the reply's
// own week 11 replaces the 12 that was asked for.
it.each<[string, object, object | string]>([
  ['has no live table', { error: 'Sorry, no standings.' }, { week: 12, event: [], buddies: [] }],
  ['fails', { error: 'Try again.' }, 'Try again.'],
  [
    'tells of one team alone',
    { week: '11', standings: { teams: { teamid: 7, name: 'A', total: '12.5', weekrank: '-', rank: '3' } } },
    { week: 11, standings: { teams: [{ id: 7, name: 'A', total: 12.5, overall: 3 }] } },
  ],
])('understands a reply that %s', async (_, reply, expected) => {
  const { replies } = await playAs('rowan', '1501')
  replies[FEED] = reply
  const answer = useLiveStandingsService().findByWeek()
  if (typeof expected === 'string') await expect(answer).rejects.toThrow(expected)
  else expect(await answer).toMatchObject(expected)
})

it('drops a reply for another team', async () => {
  const { holdReplies, sent, record } = await playAs('basic', '1602')
  const { findByWeek } = useLiveStandingsService()
  await expect(findByWeek()).rejects.toThrow('Access denied.')
  Object.assign(record(), { code: 'C' })
  const release = holdReplies(FEED)
  const late = findByWeek()
  // Exactly one request also proves that the first call was refused before it reached the server.
  await vi.waitFor(() => expect(sent).toHaveLength(1))
  useLoginService().setTeam('1541')
  await expect(findByWeek()).rejects.toThrow('Access denied.')
  // The reply for 1602 arrives when 1541 is already selected, so `isWanted` turns it down.
  release()
  await expect(late).rejects.toThrow(Outdated)
})

it('is marked as old when the server no longer answers', async () => {
  const { replies } = await playAs('rowan', '1501')
  const { findByLeagueId } = useLiveStandingsService()
  const feed = await findByLeagueId()
  replies[FEED] = new Error('No network')
  // Two minutes are enough for the cached feed to expire. It is still returned when the request
  // fails, but with `isOld` set.
  vi.setSystemTime(Date.now() + 2 * MINUTE)
  expect(await findByLeagueId()).toEqual({ ...feed, isOld: true })
  await expect(findByLeagueId(11)).rejects.toThrow('Not scoring week #11.')
  useSettingsService().paused = true
  await expect(findByLeagueId()).rejects.toThrow('App is now paused.')
})
