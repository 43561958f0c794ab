/*
 * Runs MyTeamsCtrl against a local game server on a fake clock and compares its rows, buttons and
 * requests with the server's own world. The shared `open` signs in a member with three teams,
 * opens the screen and lets three seconds pass, so that the services started on entering can
 * finish. Tests then change the world, the connection or the clock, and check what the screen
 * makes of it. The last test renders the real page instead.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { listen } from '@/app/events'
import { whole } from '@/app/numbers'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { useLoginService } from '@/components/login/LoginService'
import { setScene } from '../../../local/service/world/seed'
import { Season } from '../../../local/service/world/standings'
import { openPage, openScreen } from '../../../tests/openScreen'
import { playAs } from '../../../tests/playAs'
import { MyTeamsCtrl } from './MyTeamsCtrl'
import MyTeams from './teams.vue'

beforeEach(() => {
  // Date is faked too, so tests can step over the minute after which the member's record counts as
  // old. The returned function restores the real clock after each test.
  vi.useFakeTimers({ now: new Date('2026-06-12T14:05:00') })
  return () => vi.useRealTimers()
})

/** Opens My Teams of a member with three teams. */
async function open(scene: string) {
  const server = await playAs('three', '1509', scene)
  const { screen, router } = await openScreen('/member/teams', () => MyTeamsCtrl())
  await vi.advanceTimersByTimeAsync(3000)
  const asked = (end: string) => server.sent.filter(({ path }) => path.endsWith(end))
  return { ...server, ...screen, rows: screen.list.rows, router, asked }
}

// Each row gives the scene, its week, the tab that each of the three teams opens, and the address
// for a new team, or undefined if none can be added.
it.each([
  ['live', 12, ['boxscore', 'roster', 'boxscore'], '/member/reg/newteam/form'],
  ['trading', 12, ['roster', 'roster', 'roster'], '/member/reg/newteam'],
  ['playoffs-2', 20, ['boxscore', 'roster', 'boxscore'], undefined],
])('shows the points of each team, and where it opens: %s', async (scene, week, tabs, newTeam) => {
  const { rows, world, canAddTeam, newTeamAddress, signsUpElsewhere } = await open(scene)
  expect(canAddTeam.value ? newTeamAddress.value : undefined).toBe(newTeam)
  expect(signsUpElsewhere.value).toBe(false)
  // Expected values are computed from the world, not written down. In the live scene, week 12,
  // team 1540 gets its total up to week 11 while the other two get week 12; in the trading scene
  // all three get week 12.
  const season = new Season(world)
  const expected = ['1509', '1540', '1601'].map((id, index) => {
    const { wins, losses, ties } = season.record(world.teams.get(id)!, week)
    // A Basic team doesn't see the points of the period that is being played.
    const points = whole(season.total(id, id === '1540' && scene !== 'trading' ? week - 1 : week))
    // Weeks after 18 are playoffs, where a row has points but no record. Week 20 takes this
    // branch, week 12 the other.
    const standing =
      week > 18 ? { points, unit: 'playoffs' } : { record: `${wins}-${losses}-${ties}`, points, unit: 'pts' }
    return { id, name: world.teams.get(id)!.name, address: `/member/team/${id}/${tabs[index]}`, standing }
  })
  expect(rows.value).toEqual(expected)
})

it('keeps a Basic team’s record and points of the season during the first playoff round', async () => {
  const { rows, world } = await open('playoff-trading')
  // 9-7-2 adds up to 18, so the record covers every week before the playoffs.
  const before = rows.value[1]!.standing
  expect(before).toMatchObject({ record: '9-7-2', unit: 'pts' })
  setScene(world, 'playoffs-1')
  await useGameService().load()
  await useLoginService().reload()
  // The first team isn't Basic, so its new unit proves that the playoff round has reached the
  // rows. Without this wait, the next check could pass on old data.
  await vi.waitFor(() => expect(rows.value[0]!.standing!.unit).toBe('playoffs'))
  expect(rows.value[1]!.standing).toEqual(before)
})

it('selects the tapped team, and none for a new team', async () => {
  const { list, rows, newTeamAddress, router } = await open('live')
  list.open('1540', rows.value[1]!.address)
  // Both values are set as soon as `open` returns, before the router has reached the team's
  // screen.
  expect([list.activated.value, useLoginService().getSelectedTeam()?.id]).toEqual(['1540', '1540'])
  await vi.waitUntil(() => router.currentRoute.value.path === '/member/team/1540/roster')
  list.open('new', newTeamAddress.value)
  expect([list.activated.value, useLoginService().getSelectedTeam()]).toEqual(['new', undefined])
})

it('asks for the member’s teams after a minute and on a refresh, but not offline', async () => {
  const { rows, world, sent, asked, doRefresh, canAddTeam, mayAddLater, topNews } = await open('live')
  const settings = useSettingsService()
  const name = (name: string) => (world.teams.get('1509')!.name = name)
  // The record is only about three seconds old, less than a minute, so entering the screen hasn't
  // asked for it again.
  expect(asked('authenticate.cgi')).toHaveLength(0)
  expect(settings.get('player-news')).toBe(topNews.value[0]!.id)

  name('Divot Diplomats')
  const havePoints = vi.fn()
  listen('event:login', havePoints)
  await doRefresh()
  expect(rows.value[0]!.name).toBe('Divot Diplomats')
  expect(havePoints).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(100)
  const news = asked('/player/news/').filter(({ fields }) => fields.view === 'featured')
  // The refresh forces the news to load, which adds the field `_` to the second request. The
  // first, made on entering, goes without it.
  expect(news.map(({ fields }) => !!fields._)).toEqual([false, true])

  name('Divot Dancers')
  settings.setOnline(false)
  // Forgets the earlier requests, so that the length checked below counts only what the offline
  // refresh sends.
  sent.length = 0
  await doRefresh()
  // Offline, the button is hidden but its space stays free, because this member has teams and may
  // still register one.
  expect([sent.length, canAddTeam.value, mayAddLater.value]).toEqual([0, false, true])
  // After 61 seconds the record is over a minute old, so going online loads it again without a
  // pull to refresh.
  await vi.advanceTimersByTimeAsync(61_000)
  settings.setOnline(true)
  await vi.waitUntil(() => rows.value[0]!.name === 'Divot Dancers')
  expect([canAddTeam.value, mayAddLater.value]).toEqual([true, false])
})

it.each([
  [
    'three',
    '1509',
    [
      'Divot Diggers 6-3-2 5,734,211 pts',
      'Plugged Lies 6-3-2 6,579,712 pts',
      'Moving Day 6-3-2 5,830,412 pts',
      'Add Team',
    ],
  ],
  // This member has as many teams as the game allows.
  [
    'basic',
    '1541',
    [
      'Mulligan Militia',
      'Fringe Benefits 3-6-2 3,471,057 pts',
      'Lag Putters',
      'Tin Cup Cousins 5-4-2 4,037,380 pts',
    ],
  ],
])('the page shows %s the record and points of each team, and "Add Team" last', async (user, team, rows) => {
  await playAs(user, team)
  const page = await openPage('/member/teams', MyTeams)
  // The clock is still fake here; `vi.waitFor` moves it forward at each check, so timers of the
  // page go on running.
  await vi.waitFor(() => expect(page.rows('.team-row')).toEqual(rows))
})
