/*
 * Drives the login service against a simulated game server and checks what it sends, stores and
 * announces. `server.replies` replaces the reply for a path, `server.holdReplies` keeps replies
 * back until the function it returns is called, and `server.sent` lists the requests. A new Pinia
 * stands for a restart of the app: the services begin afresh, while `localStorage` stays. A
 * sign-in has two stages, first the member and then the points of the teams, and `event:login`
 * follows the second.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { computed, watch } from 'vue'
import { broadcast, listen } from '@/app/events'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { ask } from '@/components/layout/popup'
import { useMessagesService } from '@/components/team/messages/MessagesService'
import { useStandingsService } from '@/components/team/standings/StandingsService'
import { useTeamService } from '@/components/team/TeamService'
import { Season } from '../../../local/service/world/standings'
import { startGameServer } from '../../../tests/gameServer'
import { useLoginService } from './LoginService'

// Vitest moves this call above the imports, so the login service gets the mocked popup too. The
// tests can then count the questions without anybody answering them.
vi.mock('@/components/layout/popup')

const rowan = { email: 'rowan@example.com', password: 'birdie18' }
const tobias = { email: 'topten@example.com', password: 'birdie18' }
/** Somebody who has no account yet. */
const ida = {
  firstname: 'Ida',
  email: 'ida@example.com',
  password: 'albatross',
  passhintquestion: 'Pet?',
  passhintanswer: 'Rex',
}

let server: ReturnType<typeof startGameServer>
const signedIn = vi.fn()
const sentTo = (end: string) =>
  server.sent.filter(({ path }) => path.endsWith(end)).map(({ fields }) => fields)
const settled = () => vi.waitFor(() => expect(signedIn).toHaveBeenCalled())

beforeEach(async () => {
  server = startGameServer()
  signedIn.mockReset()
  listen('event:login', signedIn)
  // The calendar has to be there before a sign-in, or the teams get no points.
  await useGameService().load()
})

async function signIn(form = rowan) {
  const login = useLoginService()
  await login.login(form)
  // `login` resolves before the points have arrived, so wait for the event as well. Clearing the
  // mock afterwards lets a test count just the events that it causes itself.
  await settled()
  signedIn.mockClear()
  return login
}

it.each([
  // Each row: scene, week in play, last week that is over.
  ['live', 12, 11],
  ['playoffs-1', 19, 18],
  ['overlap', 20, 18],
])('has the points of a running week for all teams but Basic ones: %s', async (scene, running, over) => {
  // This replaces the server from `beforeEach`, so the calendar must be loaded again to match the
  // scene.
  server = startGameServer(scene)
  await useGameService().load()
  const { getTeam } = await signIn({ email: 'basic@example.com', password: 'birdie18' })
  const season = new Season(server.world)
  // Team 1541 stays at the last finished week while 1602 already counts the running one. In the
  // overlap scene that means totals up to week 18 and up to week 20.
  await vi.waitFor(() => expect(getTeam(1541)!.week).toBe(over))
  expect(getTeam(1541)!.points).toEqual({ total: season.total('1541', over) })
  expect(getTeam(1602)!.points!.total).toBe(season.total('1602', running))
})

it.each([
  // Each row: scene, time on the device, minutes until the member's record expires, and why it expires then.
  ['closing', '14:00', 21, 'the next period begins'],
  ['playoffs-2', '22:30', 5.5 * 60, 'the server renews its reports at 4 AM'],
  ['playoffs-2', '14:00', 8 * 60, 'the day is over'],
  ['live', '14:00', 2 * 60, 'teams can be added'],
])('loads the member again in time: %s at %s, after %d minutes, since %s', async (scene, time, minutes) => {
  // Only `Date` is faked. Real timers must go on, since `signIn` waits with them for the event.
  vi.useFakeTimers({ now: new Date(`2026-06-12T${time}:00`), toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  server = startGameServer(scene)
  await useGameService().load()
  const login = await signIn()
  const start = Date.now()
  // Looks one minute before and one minute after the expected moment. At 22:30 a record that lasts
  // until 4 AM has 5.5 hours, or 330 minutes: it must hold after 329 and have expired after 331.
  const expired = [minutes - 1, minutes + 1].map((later) => {
    vi.setSystemTime(start + later * 60_000)
    return login.hasExpired()
  })
  expect(expired).toEqual([false, true])
})

describe('signing in', () => {
  it('loads the teams of this game, then their points, and stores no secrets', async () => {
    const login = useLoginService()
    // The sign-in reply and the points report disagree about this team on purpose. The name and
    // `razevivez` must come from the sign-in, the week and the total from the report.
    const team = { id: 1501, name: 'Foxes', game: 40, code: 'C', razevivez: '105.0' }
    const member = {
      id: 5001,
      token: 'tk5001',
      password: 'birdie18',
      answer: 'Rex',
      trades: '3',
      seasonpass: 'Y',
    }
    // The second team belongs to game 41, not 40, and must not get into the member's record.
    server.replies['authenticate.cgi'] = { member, teams: [team, { id: 7, game: '41' }] }
    server.replies['.xml'] = {
      teams: {
        id: '1501',
        game: '40',
        name: 'Old',
        week: '12',
        razevivez: 0,
        points: { total: '804.5', week: '-' },
      },
    }
    expect(await login.login(rowan)).toMatchObject({ seasonpass: true, trades: 3, teams: [{ code: 'C' }] })
    expect(sentTo('authenticate.cgi')).toMatchObject([{ ...rowan, game: '40' }])
    await settled()
    expect(login.getTeam('1501')).toMatchObject({ name: 'Foxes', week: 12, razevivez: 105 })
    // The report's "-" is no number, so `points` has no `week` at all instead of a wrong one.
    expect(login.getTeam('1501')!.points).toEqual({ total: 804.5 })
    expect(login.getMember()!.teams).toHaveLength(1)
    expect(useSettingsService().get('authid')).toBe('tk5001')
    // The token is kept in the settings, and the member's stored record must contain neither it
    // nor the password or the answer.
    expect(localStorage.getItem('qor/member/auth')).not.toMatch(/tk5001|birdie18|Rex/)
  })

  it('loads the points once the calendar has arrived', async () => {
    // Removes the calendar that `beforeEach` has loaded. The sign-in is then announced without
    // points, and a second time when the calendar has brought them.
    localStorage.clear()
    setActivePinia(createPinia())
    const login = await signIn()
    expect(login.getTeam('1501')!.points).toBeUndefined()
    await useGameService().load()
    await settled()
    expect(login.getTeam('1501')!.points!.total).toBeGreaterThan(0)
  })

  it('a reload changes the records in place and keeps the points if new ones can’t be loaded', async () => {
    const login = await signIn()
    // Keeps references from before the reload. The later checks read these same objects, so they
    // fail if the service replaces the records instead of changing them.
    const [member, team] = [login.getMember()!, login.getTeam('1501')!]
    expect(team.points!.total).toBeGreaterThan(0)
    server.replies['.xml'] = new Error()
    server.world.members.get(5001)!.trades = 9
    server.world.teams.get('1501')!.code = 'S'
    // Two reloads at the same time share one request. With the sign-in that makes two requests in
    // all, and both callers get the same result.
    const [first, second] = [login.reload(), login.reload()]
    expect(await first).toBe(await second)
    await settled()
    expect(sentTo('authenticate.cgi')).toHaveLength(2)
    expect(member.trades).toBe(9)
    expect(team).toMatchObject({ code: 'S', points: { total: expect.any(Number) } })
  })

  it('survives a restart, with the token from the settings', async () => {
    const login = await signIn()
    const token = login.getMember()!.token
    setActivePinia(createPinia())
    useSettingsService().set('authid', token)
    expect(useLoginService().getMember()).toMatchObject({ firstname: 'Rowan', token })
    // Removing the token from the settings alone doesn't sign the member out: the service still
    // knows it, and the settings have it again afterwards.
    useSettingsService().remove('authid')
    expect(useLoginService().isLoggedIn()).toBe(true)
    expect(useSettingsService().get('authid')).toBe(token)
  })

  it('a failed sign-in gives the reason and keeps the signed-in member', async () => {
    const login = await signIn()
    await expect(login.login({ ...tobias, password: 'wrong' })).rejects.toThrow('Login Failure')
    // Three kinds of failure follow one another: a refused password, a lost connection and a
    // device that is offline. Each has its own message, and none may touch the member who is
    // signed in.
    server.replies['authenticate.cgi'] = new Error()
    await expect(login.reload()).rejects.toMatchObject({ message: 'Connection failed.', status: 0 })
    useSettingsService().setOnline(false)
    await expect(login.reload()).rejects.toThrow('Not connected.')
    expect(login.getMember()!.firstname).toBe('Rowan')
  })
})

it.each([
  ['signs in', () => useLoginService().login(tobias)],
  ['opens an account', () => useLoginService().register(ida)],
])('keeps nothing of the former member when another one %s', async (_, enter) => {
  const login = await signIn()
  login.setTeam('1501')
  // Fills the storage with data of the first member, so that there is something to delete.
  await Promise.all([
    useTeamService().getRoster(),
    useStandingsService().getStandings(),
    useMessagesService().findByTeam(),
  ])
  /** The names of the entries in the phone's storage that are about the former member. */
  const kept = () => Object.keys(localStorage).filter((key) => /Rowan|Foxes/.test(localStorage[key]))
  // Without this check the empty list further down would prove nothing, since it would also pass
  // if nothing had ever been stored.
  expect(kept()).toHaveLength(4)
  const signedOut = vi.fn()
  listen('event:logout', signedOut)
  await enter()
  expect(signedOut).toHaveBeenCalledOnce()
  expect(kept()).toEqual([])
  expect(useSettingsService().get('teamid')).toBeUndefined()
})

describe('late replies are dropped', () => {
  it('of a reload, after the member has signed out', async () => {
    const login = await signIn()
    const { token } = login.getMember()!
    // The order matters: the reload is sent first, the member signs out while its reply is held,
    // and only then does the reply arrive. It must not sign the member in again.
    const arrive = server.holdReplies()
    const late = login.reload()
    login.logout()
    arrive()
    await expect(late).rejects.toThrow('Outdated')
    expect(sentTo('authenticate.cgi').at(-1)).toMatchObject({ a: token, action: 'logout' })
    expect(login.isLoggedIn()).toBe(false)
    expect(useSettingsService().get('authid')).toBeUndefined()
    expect(signedIn).not.toHaveBeenCalled()
  })

  it.each(['first', 'last'])(
    'of the stored sign-in, after another member has signed in: it arrives %s',
    async (order) => {
      const token = (await signIn()).getMember()!.token
      // Leaves nothing but the token, as after a start without a stored record, so `restore` has
      // to ask the server who the member is.
      localStorage.clear()
      setActivePinia(createPinia())
      useSettingsService().set('authid', token)

      const login = useLoginService()
      const restored = server.holdReplies()
      // The handler is attached at once, because the promise may be rejected before the test
      // awaits it, which would count as an unhandled rejection.
      const late = login.restore().catch((reason) => reason.message)
      const typed = server.holdReplies()
      const answer = login.login(tobias)
      for (const arrive of order === 'first' ? [restored, typed] : [typed, restored]) {
        arrive()
        // Lets everything that follows from one reply finish before the other arrives. Otherwise
        // both orders could come to the same thing.
        await new Promise((done) => setTimeout(done))
      }
      expect(await late).toBe('Outdated.')
      expect(await answer).toMatchObject({ firstname: 'Tobias' })
      expect(login.getMember()!.firstname).toBe('Tobias')
    },
  )

  it('of a sign-in whose screen the visitor has left', async () => {
    const login = useLoginService()
    const visit = new AbortController()
    const arrive = server.holdReplies('authenticate.cgi')
    const late = login.login(rowan, visit.signal)
    visit.abort()
    arrive()
    await expect(late).rejects.toThrow('Outdated')
    expect(login.isLoggedIn()).toBe(false)
  })

  it('with the points of the former member', async () => {
    const login = useLoginService()
    const arrive = server.holdReplies('.xml')
    await login.login(rowan)
    // The second hold is for the points of the second member. Releasing the first one delivers
    // points for a member who is gone, and these must not trigger `event:login`.
    const next = server.holdReplies('.xml')
    await login.login(tobias)
    arrive()
    await new Promise((done) => setTimeout(done))
    expect(signedIn).not.toHaveBeenCalled()
    next()
    await settled()
    expect(login.getMember()!.teams!.map(({ id }) => id)).toEqual(['1524'])
  })
})

it('tells a member once that the server has ended their sign-in, and opens the sign-in screen', async () => {
  const login = await signIn()
  for (const token of server.world.tokens.values()) token.ended = true
  // Several requests can be denied at about the same time, but the member is to be asked just
  // once.
  for (const _ of [1, 2]) broadcast('reply:denied')
  await vi.waitFor(() => expect(location.hash).toBe('#/auth/login'))
  expect(ask).toHaveBeenCalledOnce()
  expect(login.isLoggedIn()).toBe(false)
})

it('signs out without a connection', async () => {
  const login = await signIn()
  login.setTeam('1501')
  useSettingsService().setOnline(false)
  const signedOut = vi.fn()
  listen('event:logout', signedOut)
  // `logout` takes effect without being awaited: the event and the empty state are checked right
  // after the call. The one request counted below is the sign-in, so nothing was sent while
  // offline.
  login.logout()
  expect(signedOut).toHaveBeenCalled()
  expect([login.isLoggedIn(), login.getSelectedTeam(), login.hasExpired()]).toEqual([false, undefined, true])
  expect(sentTo('authenticate.cgi')).toHaveLength(1)
})

it.each(['without a connection', 'while the game fails'])(
  'ends a sign-in at the game later if the member signs out %s',
  async (trouble) => {
    const token = (await signIn()).getMember()!.token!
    const isEnded = () => server.world.tokens.get(token)!.ended
    if (trouble === 'without a connection') useSettingsService().setOnline(false)
    else server.trouble.with = () => 'dropped'
    useLoginService().logout()
    // The token stays in the storage until the server has been told, so that the sign-out can be
    // made up for even after a restart.
    await vi.waitFor(() => expect(JSON.stringify(localStorage)).toContain(token))
    server.trouble.with = undefined
    expect(isEnded()).toBe(false)

    setActivePinia(createPinia())
    // This call also creates the service after the restart, before `app:online` is broadcast.
    expect(useLoginService().isLoggedIn()).toBe(false)
    broadcast('app:online')
    await vi.waitFor(() => expect(isEnded()).toBe(true))
    await vi.waitFor(() => expect(JSON.stringify(localStorage)).not.toContain(token))
  },
)

it('deletes the token although a screen reads the member’s record', async () => {
  const login = await signIn()
  const balance = computed(() => login.getMember()?.fantasybucks)
  // A synchronous watcher reads the member again in the middle of `logout`, as soon as the record
  // changes. Such a read must not bring the token back.
  const stop = watch(balance, () => {}, { flush: 'sync' })
  login.logout()
  stop()
  expect(useSettingsService().get('authid')).toBeUndefined()
})

describe('records in other replies', () => {
  it('change the member and their teams in place; only a sign-up signs a member in', async () => {
    const login = useLoginService()
    const told = vi.fn()
    listen('update:member', () => told('member'))
    listen('update:team', ({ id }) => told(id))
    // Nobody is signed in yet, so a record that arrives with some other reply is ignored, token
    // and all.
    broadcast('reply:member', { id: 5001, token: 'late', trades: 5 })
    expect(login.isLoggedIn()).toBe(false)

    login.updateMember({ id: 5001, token: 'new', trades: '5' }, true)
    expect(signedIn).toHaveBeenCalledTimes(1)
    const member = login.getMember()!
    broadcast('reply:member', {
      id: 5001,
      fantasybucks: '12',
      'messages-league': 'N',
      seasonpass: { active: 'Y' },
    })
    // The id is that of another member, so the balance stays at 12.
    broadcast('reply:member', { id: 6001, fantasybucks: 99 })
    expect(member).toMatchObject({
      token: 'new',
      fantasybucks: 12,
      seasonpass: true,
      messages: { league: 'N' },
    })
    expect(member.subscription).toEqual([{ name: 'Season Pass', active: true, renew: false }])

    broadcast('reply:team', { id: '12', code: 'B', razevivez: '105.0' })
    // The second record has no `razevivez`. It is merged into the first, so 105 remains while the
    // code changes from B to C.
    broadcast('reply:team', { id: '12', code: 'C', protected: 'Y' })
    login.updateTeam(login.getTeam(12)!)
    expect(member.teams).toMatchObject([{ id: '12', code: 'C', protected: true, razevivez: 105 }])
    // Three calls carry team 12, the last of them its own unchanged record, and they lead to two
    // announcements.
    expect(told.mock.calls.flat()).toEqual(['member', '12', '12'])

    setActivePinia(createPinia())
    expect(useLoginService().getMember()).toMatchObject({
      fantasybucks: 12,
      teams: [{ id: '12', code: 'C' }],
    })
  })

  it('keeps the trades that the member has bought in another browser tab', async () => {
    const login = await signIn()
    const key = 'qor/member/auth'
    localStorage[key] = localStorage[key].replace('"trades":3', '"trades":13')
    // Browsers send `storage` events only to the other tabs, so the test has to send one itself. A
    // tab that missed it would write its old 3 trades over the 13 with the next update.
    window.dispatchEvent(new StorageEvent('storage', { key }))
    // The new points of a golfer make this tab store the record.
    login.updateTeam({ id: '1501', points: { total: 5 } })
    setActivePinia(createPinia())
    expect(useLoginService().getMember()!.trades).toBe(13)
  })

  it('announces a selected team once, whether its id is a text or a number', async () => {
    const login = await signIn()
    const selected = vi.fn()
    listen('event:newteam', selected)
    // A text, a number and no id at all lead to the same team, and only the first call changes the
    // selection. `false` then clears it without another event.
    for (const id of ['1501', 1501, undefined]) expect(login.setTeam(id)).toMatchObject({ id: '1501' })
    expect(selected).toHaveBeenCalledTimes(1)
    expect(login.setTeam(false, false)).toBeUndefined()
    expect(login.getSelectedTeam()).toBeUndefined()
    expect(selected).toHaveBeenCalledTimes(1)
  })
})

describe('account', () => {
  it('saves the form as typed and accepts the right password, though another device has changed the account', async () => {
    const login = await signIn()
    const account = server.world.members.get(5001)!
    const typed = { address: '77 Pine Street', city: 'Marrowby', state: 'TX', homephone: '5550100123' }
    // The change is made on the server alone. The email now differs from the one this device
    // knows, and the right password must be accepted all the same.
    Object.assign(account, { email: 'laptop@example.com', city: 'Denver', state: 'CO', phone: '5550100999' })
    await login.checkAuth('birdie18')

    // A reply with the former account arrives after the change.
    const answer = server.holdReplies('authenticate.cgi')
    const reloaded = login.reload()
    await login.update({ ...typed })
    answer()
    await reloaded
    expect(account).toMatchObject({ address: '77 Pine Street', city: 'Marrowby', state: 'TX' })
    expect(login.getMember()!.address).toMatchObject(typed)
    expect(sentTo('myaccount.cgi')[0]!.transaction).toMatch(/^\d+$/)

    await expect(login.update({ password: 'eagle20', oldpass: 'wrong' })).rejects.toThrow('not correct')
    // The wrong old password has stopped the change, so the new one is not valid and `birdie18`
    // still works in the next call.
    await expect(login.checkAuth('eagle20')).rejects.toThrow('Invalid password provided.')
    expect(await login.update({ active: 'N', oldpass: 'birdie18' })).toBeTruthy()
  })

  it('recovers a password, and counts wrong answers since the last right one', async () => {
    const login = useLoginService()
    const { id, question } = await login.getQuestion(rowan)
    expect(question).toContain('pet')
    const answer = server.world.members.get(5001)!.answer
    for (const wrong of ['a', 'b']) {
      await expect(login.checkAnswer({ answer: wrong, memberid: id })).rejects.toThrow('not the answer')
    }
    expect(await login.checkAnswer({ answer, memberid: id })).toEqual({ password: 'birdie18' })
    await login.checkAnswer({ answer, memberid: id })
    // The question is sent without a count. The wrong answers are tries 1 and 2, and the right one
    // is try 3. That resets the count, so the next answer is 1 again.
    expect(sentTo('recover').map(({ tries }) => tries)).toEqual([undefined, '1', '2', '3', '1'])
    await expect(login.getQuestion({ email: 'no@body.example' })).rejects.toThrow('could not verify')
  })

  it('loads the Season Pass again, and uses the known one if that fails', async () => {
    const login = await signIn()
    expect(await login.getSubscriptions()).toBeUndefined()
    server.replies['myaccount.cgi'] = {
      member: { seasonpass: { active: 'Y', renew: 'N', expires: '2027-08-01' } },
    }
    const [pass] = (await login.getSubscriptions())!
    expect(pass).toEqual({ name: 'Season Pass', active: true, renew: false, expires: '2027-08-01' })
    const asked = server.sent.length
    // A known pass is returned without a request. With `true` the service asks again, which adds
    // exactly one request, and falls back on the known pass when that fails.
    await login.getSubscriptions()
    expect(server.sent).toHaveLength(asked)
    server.replies['myaccount.cgi'] = new Error()
    expect(await login.getSubscriptions(true)).toEqual([pass])
    expect(server.sent).toHaveLength(asked + 1)
    setActivePinia(createPinia())
    expect(useLoginService().getMember()!.subscription).toEqual([pass])
  })

  it('opens an account and signs the new member in', async () => {
    const login = useLoginService()
    await login.register({ ...ida, game: 40 })
    // The caller's `game: 40` is not passed on: the service puts its own value in the request.
    expect(sentTo('/register/')[0]).toMatchObject({ game: 'X', action: 'confirm', source: 'Web' })
    expect(login.getMember()).toMatchObject({ firstname: 'Ida' })
  })
})
