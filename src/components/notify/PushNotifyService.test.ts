/*
 * Runs the push service against a simulated phone and game server, and checks what the phone
 * registered and whose messages the server would send to it. `start` installs the phone, waits for
 * the settings, stores the push choice and signs the member in, all before it hands out the
 * service. It also replaces `phone` and `server`, which the helpers below read anew on each call.
 * Requests to the server can still be under way when `init` resolves, so tests poll with `comesTo`
 * for what should happen, and wait for `settled` before checking that something did not.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { broadcast, forgetListeners, listen } from '@/app/events'
import { useSettingsService } from '@/app/settings/SettingsService'
import type { PushMessage } from '@/bridge'
import { ask, tell } from '@/components/layout/popup'
import { useURLService } from '@/components/links/URLService'
import { useLoginService } from '@/components/login/LoginService'
import { type Phone, type PhoneKind, installPhone } from '../../../local/phone'
import { playAs } from '../../../tests/playAs'
import { storeChoices } from './push/channelChoices'
import { usePushNotifyService } from './PushNotifyService'

// Vitest moves this above the imports, so the service gets the same mocked `ask` and `tell`, and
// no popup waits for an answer.
vi.mock('@/components/layout/popup')

type Server = Awaited<ReturnType<typeof playAs>>
let phone: Phone
let server: Server

/** Signs a member in. `isOn` is their push setting; null means that they haven't decided. */
async function start(kind: PhoneKind = 'google', isOn: boolean | null = true, user = 'rowan') {
  phone = installPhone(kind)
  // The service reads `bridge().push` while it is created and supports nothing until the settings
  // have started, so both must be ready before it.
  await vi.waitUntil(() => useSettingsService().started)
  useSettingsService().set('notification.enabled', isOn)
  server = await playAs(user, user === 'rowan' ? '1501' : '1509')
  return usePushNotifyService()
}

/** The member whose messages the game's server sends to this phone. */
const owner = () => server.world.subscriptions.get('T1')?.member
const sent = (action: string) => server.sent.filter(({ fields }) => fields.action === action).length
/** Waits until everything under way is done, to check that something has not happened. */
const settled = async () => {
  // The parts of the service are loaded by a dynamic import, so the short wait for their follow-up
  // work can only begin once they are there.
  await vi.dynamicImportSettled()
  await new Promise((done) => setTimeout(done, 20))
}
/**
 * Undefined means that the server has no subscription for the token T1, null that it has one
 * without a member, as after a sign-out.
 */
const comesTo = (member: number | null | undefined) => vi.waitFor(() => expect(owner()).toBe(member))

beforeEach(() => {
  // The reset also drops the answers that a former test set, not only the counted calls.
  vi.mocked(ask).mockReset()
  vi.mocked(tell).mockReset()
})

// ------------------------------------------------------------- asking

it('asks at the first and the sixth occasion, before the system does', async () => {
  const push = await start('google', null)
  vi.mocked(ask).mockResolvedValue('later' as never)
  const asked: number[] = []
  for (let occasion = 1; occasion <= 6; occasion++) {
    // Two starts at once must share one question: both reject with "later", yet the count rises by
    // one at most.
    await Promise.all([push.init(), push.init()].map((starting) => expect(starting).rejects.toThrow('later')))
    asked.push(vi.mocked(ask).mock.calls.length)
    // Clears the "prompt" status as a return to the app does, so the next round is a new occasion.
    broadcast('app:active')
  }
  expect(asked).toEqual([1, 1, 1, 1, 1, 2])
  expect(phone.state.push.registered).toBe(false)

  vi.mocked(ask).mockResolvedValue('enable' as never)
  // The next question falls within these five rounds. Rounds without a question reject as well, as
  // in the loop above, and would end the test if they weren't caught.
  for (let occasion = 7; occasion <= 11; occasion++) await push.init().catch(() => {})
  await comesTo(5001)
  expect([push.isEnabled(), phone.state.push.permission]).toEqual([true, 'granted'])
})

it.each<[PhoneKind, number]>([
  ['iphone', 1],
  ['google', 2],
])(
  '%s: after a refusal push is off, and the app asks again only when the member turns it on',
  async (kind, questions) => {
    const push = await start(kind)
    const asked = vi.spyOn(phone.bridge.push!, 'askPermission')
    phone.allow(false)
    // A refusal resolves to false, while "later" in the test above rejects.
    expect(await push.init()).toBe(false)
    // Starting push by itself must not show the system's question again.
    phone.online(false)
    // `catchUp` runs here and calls `init` only if push is enabled and has no token.
    phone.online(true)
    await settled()
    expect(asked).toHaveBeenCalledOnce()
    expect(await push.enable()).toBe(false)
    // iOS shows its question only once, so the count stays at 1. Android can show it a second
    // time, and that is refused too, which makes 2.
    expect(phone.state.push).toMatchObject({ permission: 'denied', refusals: questions })
    expect([push.isRefused(), push.isRegistered(), owner()]).toEqual([true, false, undefined])
  },
)

it('tells the server when the phone no longer allows messages', async () => {
  const push = await start()
  await push.init()
  await comesTo(5001)
  // Changed behind the app's back, as in the phone's settings. The new token below gives the
  // service its occasion to notice.
  phone.state.push.permission = 'denied'
  phone.token('T2')
  await comesTo(undefined)
  // `owner` looks at T1 only; the size of 0 proves that T2 wasn't subscribed either.
  expect([push.isEnabled(), server.world.subscriptions.size]).toEqual([false, 0])
})

it('gives up when the phone doesn’t answer in time, but accepts a late answer', async () => {
  const push = await start('iphone')
  // Fake time starts after `start`, which waits in real time, and ends before `comesTo` polls.
  vi.useFakeTimers()
  phone.hold('push.register')
  // The expectation is attached before the clock moves, so that the rejection is never unhandled.
  const starting = expect(push.init()).rejects.toThrow('Timeout. Registration failed.')
  await vi.advanceTimersByTimeAsync(20_000)
  await starting
  vi.useRealTimers()
  phone.mend('push.register')
  await comesTo(5001)
})

// ------------------------------------------------------------- the member who gets the messages

it('sends no messages of the former member after a sign-out and another sign-in', async () => {
  const push = await start()
  await push.init()
  await comesTo(5001)
  // Delays the first request, so that the second could overtake it.
  const release = server.holdReplies('/subscribe/')
  const login = useLoginService()
  login.logout()
  await login.login({ email: 'three@example.com', password: 'birdie18' })
  // Only the reply is held back. The server has already handled the sign-out, so the phone has no
  // member although the app doesn't know it yet.
  await comesTo(null)
  await settled()
  // One request for the first sign-in and one for the sign-out. The one for the new member waits
  // for the held reply.
  expect(sent('register')).toBe(2)
  release()
  await comesTo(5002)
  // The member's record arrives again.
  broadcast('event:login')
  await settled()
  // The third request named member 5002. The repeated event brings nothing new, so no fourth
  // follows.
  expect(sent('register')).toBe(3)
})

it.each([
  ['a sign-out', () => useLoginService().logout(), null],
  ['"off"', () => usePushNotifyService().disable(), undefined],
])('%s without a connection reaches the server after the next start', async (_, act, member) => {
  const push = await start()
  await push.init()
  await comesTo(5001)
  phone.online(false)
  await act()
  broadcast('app:paused')
  await settled()
  expect(owner()).toBe(5001)

  // Imitates a restart: the old listeners and stores go, while `phone.state` carries over what the
  // phone has kept. The server stays the same.
  forgetListeners()
  setActivePinia(createPinia())
  phone = installPhone('google', { ...phone.state, connection: 'wifi' })
  await vi.waitUntil(() => useSettingsService().started)
  // Creating the service is enough, since it calls `settle` at once when the settings have
  // started.
  usePushNotifyService()
  await comesTo(member)
})

it('keeps what the member switches while the server is answering', async () => {
  const push = await start()
  const release = server.holdReplies('/subscribe/')
  await push.init()
  await vi.waitFor(() => expect(sent('register')).toBe(1))
  // Not awaited yet, because it may depend on the reply that is released only below.
  const off = push.disable()
  await settled()
  release()
  expect([await off, owner()]).toEqual([false, undefined])
})

// In each case the phone is held at another step of `init`, so the member's "off" arrives in the
// middle of it.
it.each(['push.channels.list', 'push.register', 'push.permission'])(
  'stays off if the member switches it off while the phone answers %s',
  async (step) => {
    const push = await start()
    phone.hold(step)
    const starting = push.init()
    await settled()
    expect(await push.disable()).toBe(false)
    phone.mend(step)
    await starting
    await vi.waitFor(() => expect([push.isActive(), phone.state.push.registered]).toEqual([false, false]))
    await settled()
    expect(sent('register')).toBe(0)
    // Switching off must not block a later start, so push is turned on once more.
    expect(await push.enable()).toBe(true)
    await comesTo(5001)
  },
)

it('repeats a request that got no reply', async () => {
  const push = await start()
  server.trouble.with = (path) => (path.includes('subscribe') ? 'dropped' : undefined)
  // True although the server's reply is lost: the result tells about the phone, and the server is
  // told separately.
  expect(await push.init()).toBe(true)
  await vi.waitFor(() => expect(sent('register')).toBe(1))
  await settled()
  server.trouble.with = undefined
  // Leads to `settle`, which sends again what the server hasn't confirmed.
  broadcast('app:active')
  await comesTo(5001)
})

it('leaves out channels that the member has declined in the account', async () => {
  const push = await start()
  useLoginService().getMember()!.messages = { league: 'X', qor: 'N' }
  await push.init()
  await comesTo(5001)
  expect(server.world.subscriptions.get('T1')!.preferences).toEqual({
    notify_message: 'N',
    notify_promos: 'N',
    notify_roster: 'Y',
  })
})

it('keeps the choices of each member who uses the phone', async () => {
  const push = await start()
  storeChoices({ promos: true })
  await push.init()
  await comesTo(5001)
  const isOn = () => server.world.subscriptions.get('T1')!.preferences.notify_promos
  expect(isOn()).toBe('Y')
  const login = useLoginService()
  login.logout()
  await login.login({ email: 'three@example.com', password: 'birdie18' })
  await comesTo(5002)
  // The first member's `promos: true` must not pass to the second, nor the second's `roster:
  // false` back to the first below.
  expect(isOn()).toBe('N')
  storeChoices({ roster: false })
  login.logout()
  await login.login({ email: 'rowan@example.com', password: 'birdie18' })
  await comesTo(5001)
  expect(server.world.subscriptions.get('T1')!.preferences).toMatchObject({
    notify_promos: 'Y',
    notify_roster: 'Y',
  })
})

// ------------------------------------------------------------- messages

const TEAM = '/member/team/1501'

// The last column is the one entry that `done` should get, or an empty string if nothing may
// happen.
it.each<[string, PushMessage, string]>([
  ['opens its screen', { action: `#${TEAM}/roster` }, `open ${TEAM}/roster`],
  ['asks first while the app is in use', { action: `${TEAM}/roster`, foreground: true }, 'ask Hi'],
  ['asks about a web page', { action: 'https://golf.example/', foreground: true }, 'ask Hi'],
  [
    'is counted if it is about a league message',
    { action: `${TEAM}/messages`, foreground: true },
    'count 1501',
  ],
  ['is ignored if it is for another member', { action: '/member/team/9/roster', foreground: true }, ''],
  ['is shown if it opens nothing', { foreground: true }, 'flash Hi'],
  ['has no address beside `custom`', { additionalData: { custom: {}, action: TEAM } }, 'flash Hi'],
])('a message %s', async (_, message, expected) => {
  const done: string[] = []
  await start()
  // `push` returns the new length, at least 1, so the mocked `open` reports success.
  vi.spyOn(useURLService(), 'open').mockImplementation(async (url) => !!done.push(`open ${url}`))
  vi.mocked(ask).mockImplementation(async ({ text }) => void done.push(`ask ${text}`))
  listen('push:messages', (_message, team) => done.push(`count ${team}`))
  listen('flash:message', ([first]) => done.push(`flash ${(first as { text: string }).text}`))
  // No `init` is needed, since the service listens for messages from its creation on.
  phone.state.push.registered = true
  // A message without `foreground` counts as tapped by the member, which is why the first row
  // opens its screen without a question.
  await phone.push({ message: 'Hi', ...message }, { opened: !message.foreground })
  if (expected) await vi.waitFor(() => expect(done).toEqual([expected]))
  else await settled().then(() => expect(done).toEqual([]))
})

it('asks a visitor who opens a message for members to sign in', async () => {
  const push = await start()
  await push.init()
  useLoginService().logout()
  const open = vi.spyOn(useURLService(), 'open')
  // Merely arriving, the message must not disturb a visitor. Only opening it below leads to the
  // notice.
  await phone.push({ message: 'Hi', action: `${TEAM}/roster` })
  await settled()
  expect(tell).not.toHaveBeenCalled()
  await phone.push({ message: 'Hi', action: `${TEAM}/roster` }, { opened: true })
  await vi.waitFor(() => expect(tell).toHaveBeenCalledWith('Access Denied', 'Please sign in to continue.'))
  expect(open).not.toHaveBeenCalled()
})

it('plays only the latest of several sounds, and none that the member has silenced', async () => {
  const push = await start('google')
  await push.init()
  // The calls aren't awaited, so they overlap. Of the four, two sounds reach the player and three
  // vibrations the phone.
  for (const sound of ['one.wav', 'two', '../secret', 'three']) void push.play(sound)
  await vi.waitFor(() => expect(phone.shown.sounds).toEqual(['media/one.mp3', 'media/three']))
  expect(phone.shown.vibrations).toHaveLength(3)
  push.setOption('sound', false)
  push.setOption('vibrate', false)
  await push.play('four')
  // Both counts stay as they were before "four".
  expect([phone.shown.sounds.length, phone.shown.vibrations.length]).toEqual([2, 3])
})
