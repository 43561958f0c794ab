/*
 * Runs the team service against a mock server and checks its salary figures, its cached lineup and
 * the requests it sends. Each test signs in through `follow`, which replaces the shared `server`;
 * the test then sets replies on it and counts lineup requests with `asked`. Most lineup tests load
 * once with `getRoster` first, because `updateRoster` changes only a lineup that is already
 * cached. The count of requests shows whether an answer came from the cache or from the network.
 */
import { describe, expect, it, vi } from 'vitest'
import { broadcast } from '@/app/events'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useLoginService } from '@/components/login/LoginService'
import { playAs } from '../../../tests/playAs'
import { useTeamService } from './TeamService'

let server: Awaited<ReturnType<typeof playAs>>

async function follow(user: string, team: string, scene = 'trading') {
  server = await playAs(user, team, scene)
  return useTeamService()
}

/**
 * A function and not a constant, because `filter` returns a snapshot and `server` is replaced at
 * each sign-in. Call it again after every step that may send a request.
 */
const asked = () => server.sent.filter(({ path }) => path.endsWith('/mock'))

describe('the salary cap', () => {
  const roster = (...salaries: (number | string | undefined)[]) =>
    salaries.map((salary, index) => ({ id: `B${index + 1}`, player: { id: index + 1, name: '', salary } }))

  // The cap in the team counts only in the playoffs: 105 gives 100.0 while scene "trading" runs,
  // but "105.0" gives 105.0 in "playoff-trading", and 60 spent leaves 45.0. A cap of 0 falls back
  // to 100. Salaries may be numbers or strings, and "-" or a missing one adds nothing.
  it.each([
    ['a usual lineup', 'trading', 105, [20.3, 18.1, 15, 12.5, 10.2, 9.4], ['100.0', '85.5', '14.5']],
    ['over the cap', 'trading', undefined, ['50.9', 50.4], ['100.0', '101.3', '-1.3']],
    ['in tenths that a computer lacks', 'trading', undefined, [33.3, 33.3, 33.4], ['100.0', '100.0', '0.0']],
    [
      'a cap won for the playoffs',
      'playoff-trading',
      '105.0',
      [60, '-', undefined],
      ['105.0', '60.0', '45.0'],
    ],
    ['no cap of its own', 'playoff-trading', 0, [60], ['100.0', '60.0', '40.0']],
  ])('is right for %s', async (_, scene, razevivez, salaries, texts) => {
    const lineups = await follow('rowan', '1501', scene)
    const team = { razevivez, roster: roster(...salaries) }
    expect(lineups.getRazeviVez(team)).toBe(texts[0])
    // `getRazeviVez` also writes the three texts into the object it was given, so the same `team`
    // is checked again after the call.
    expect(team).toMatchObject({ razevivez: texts[0], salarytotal: texts[1], salaryavail: texts[2] })
  })

  it('stays in the member’s record if the team has won a higher one', async () => {
    const lineups = await follow('three', '1509')
    await lineups.getRoster()
    // No id is given, so this goes to the selected team. Of the three fields only `tradecerts` may
    // reach the member's record; the cap and the total belong to the lineup.
    lineups.updateRoster({ razevivez: '100.0', salarytotal: '99.0', tradecerts: 1 })
    expect(lineups.getRazeviVez()).toBe('100.0')
    expect(useLoginService().getSelectedTeam()).toMatchObject({ razevivez: 105, tradecerts: 1 })
    expect(useLoginService().getSelectedTeam()).not.toHaveProperty('salarytotal')
  })
})

describe('the lineup', () => {
  it('is cached for half an hour while trading is open, and longer while the network fails', async () => {
    // Only `Date` is faked. Real timers keep running, so that awaited requests can still finish
    // while the test moves the clock.
    vi.useFakeTimers({ toFake: ['Date'] })
    const lineups = await follow('rowan', '1501')
    const { team } = await lineups.getRoster()
    expect(team.roster[0]!.player).toMatchObject({
      name: 'Marsh, Alden',
      status: { news: expect.any(String) },
    })
    // 29 minutes is just inside the limit of 30, so there is still one request. Two more minutes
    // pass it, and the next call asks again.
    vi.advanceTimersByTime(29 * 60_000)
    await lineups.getRoster()
    expect(asked()).toHaveLength(1)
    vi.advanceTimersByTime(2 * 60_000)
    server.replies['/mock'] = new Error('no network')
    expect((await lineups.getRoster()).team).toEqual(team)
    useSettingsService().setOnline(false)
    expect((await lineups.getRoster()).team).toEqual(team)
    // The first load and the failed attempt make two. The call while offline was answered from the
    // cache without a request.
    expect(asked()).toHaveLength(2)
    // Pull to refresh sends a request even if the phone says that it is offline.
    await lineups.getRoster(true)
    expect(asked()[2]!.fields._).toBeTruthy()
    vi.useRealTimers()
  })

  it('is empty for a team without golfers, and stays on the screen if the server refuses', async () => {
    const lineups = await follow('rowan', '1501')
    // This error is one of those that mean an empty lineup. The team's name then comes from the
    // member's record, and six empty slots leave the whole cap of 100.0.
    server.replies['/mock'] = { error: 'No roster.' }
    const { team } = await lineups.getRoster()
    expect(team).toMatchObject({ name: 'Fairway Foxes', salaryavail: '100.0' })
    expect(team.roster.map(({ id }) => id)).toEqual(['B1', 'B2', 'B3', 'B4', 'B5', 'B6'])
    server.replies['/mock'] = { error: 'Out of order.', messages: { total: 9, unread: 9 } }
    // Any other error reaches the caller of a forced load, but the cached lineup survives it, as
    // the next call shows.
    await expect(lineups.getRoster(true)).rejects.toThrow('Out of order.')
    expect((await lineups.getRoster()).team.roster).toHaveLength(6)
  })

  it('is updated after a save without another request', async () => {
    const lineups = await follow('rowan', '1501')
    await lineups.getRoster()
    const picked = { id: 33011, name: 'New, Golfer', salary: 8, status: { name: 'Bye' } }
    // Saved out of order and with an empty B1, to show that the slots are sorted by id. Two
    // golfers at 8 make the total 16.0.
    const saved = ['B6', 'B1', 'B9'].map((id) => ({ id, player: id === 'B1' ? undefined : picked }))
    lineups.updateRoster({ roster: saved })
    const { roster, salarytotal } = lineups.recall()!.team
    expect(roster.map(({ id, player }) => [id, player?.name])).toEqual([
      ['B1', undefined],
      ['B6', 'New, Golfer'],
      ['B9', 'New, Golfer'],
    ])
    expect(roster[1]!.player!.status).toEqual({ bye: true })
    expect(salarytotal).toBe('16.0')
    expect(asked()).toHaveLength(1)
  })

  it('is saved for its own team, even if another one is selected', async () => {
    const lineups = await follow('three', '1540')
    const { team: saved } = await lineups.getRoster()
    useLoginService().setTeam('1509')
    const { team: other } = await lineups.getRoster()
    // `saved` still carries the id of team 1540, and that id decides which cached lineup changes,
    // although 1509 is selected by now.
    lineups.updateRoster({ ...saved, roster: [{ id: 'B1', player: { id: 1, name: 'New, Golfer' } }] })
    expect(lineups.recall()!.team).toEqual(other)
    useLoginService().setTeam('1540')
    expect(lineups.recall()!.team.roster.map(({ player }) => player!.name)).toEqual(['New, Golfer'])
  })

  it('keeps its locks after a save', async () => {
    const lineups = await follow('rowan', '1501')
    await lineups.getRoster()
    const save = (slot: object) =>
      lineups.updateRoster({ roster: [{ id: 'B1', player: { id: 1, name: 'New, Golfer' }, ...slot }] })
    save({ locked: true })
    // The second save doesn't mention the lock, so it must come from the slot that was cached by
    // the first one.
    expect(save({})!.team.roster[0]!.locked).toBe(true)
  })

  it('is dropped if it arrives after another team was selected', async () => {
    const lineups = await follow('three', '1540')
    const arrive = server.holdReplies('/mock')
    const late = lineups.getRoster()
    // Wait until the request is really on its way. Otherwise the team would change before there is
    // a reply that can be late.
    await vi.waitUntil(() => asked().length)
    useLoginService().setTeam('1509')
    arrive()
    await expect(late).rejects.toThrow('Outdated')
  })

  it('is forgotten at sign-out', async () => {
    const lineups = await follow('rowan', '1501')
    await lineups.getRoster()
    expect(lineups.hasExpired()).toBe(false)
    broadcast('event:logout')
    expect(lineups.hasExpired()).toBe(true)
  })
})
