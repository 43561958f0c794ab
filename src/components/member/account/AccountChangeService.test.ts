/*
 * Checks how account changes are gathered, sent, repeated, refused and dropped, by saving forms in
 * the service and reading the member's record in the local server's world. Each test starts with a
 * fresh sign-in and then a fake clock, on which the service's waiting times pass without delay.
 * Most outcomes depend on when a step happens relative to the 2.5 seconds of gathering, so the
 * order of saves, clock steps and server answers matters throughout.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { broadcast } from '@/app/events'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useLoginService } from '@/components/login/LoginService'
import { playAs } from '../../../../tests/playAs'
import { useAccountChangeService } from './AccountChangeService'

let server: Awaited<ReturnType<typeof playAs>>
/**
 * `server` is replaced before each test, so this and `member` are functions that look it up on
 * each call.
 */
const sent = () =>
  server.sent.filter(({ method, path }) => method === 'POST' && path.endsWith('myaccount.cgi'))
const member = () => server.world.members.get(5001)!

beforeEach(async () => {
  server = await playAs('rowan', '1501')
  // The clock is faked only after signing in, so `playAs` runs on real timers.
  vi.useFakeTimers()
  return () => vi.useRealTimers()
})

/** Waits until the changes have been gathered and the server has answered. */
const later = () => vi.advanceTimersByTimeAsync(3000)

it('sends the changes of several forms together, with the password if one of them needs it', async () => {
  const changes = useAccountChangeService()
  changes.isWatched = true
  changes.save('name', { firstname: 'Rowan', lastname: 'Ash' })
  // 2000 ms is less than the 2500 ms of gathering, so the name is still waiting. The next save
  // starts the wait again, and both go out in one request.
  await vi.advanceTimersByTimeAsync(2000)
  changes.save('email', { email: 'ash@example.com' }, 'birdie18')
  changes.save('phone', { homephone: '2015550123' })
  changes.drop('phone')
  // The account already shows the changes, though nothing has been sent yet.
  expect(changes.account).toMatchObject({ lastname: 'Ash', email: 'ash@example.com' })
  await later()
  expect(sent()).toHaveLength(1)
  expect(member()).toMatchObject({ last: 'Ash', email: 'ash@example.com' })
  expect(useLoginService().getMember()).toMatchObject({ lastname: 'Ash', email: 'ash@example.com' })
  expect(changes.find('email')).toBeUndefined()
  await vi.advanceTimersByTimeAsync(600)
  expect(document.querySelector('.toast-show')!.textContent).toBe('Changes saved')
})

it('repeats a request that got no answer, and then sends later changes', async () => {
  const changes = useAccountChangeService()
  // A lost request takes effect on the server but its answer doesn't arrive: the new password is
  // stored, yet the app reports it as not saved.
  server.trouble.with = (path) => (path.endsWith('myaccount.cgi') ? 'lost' : undefined)
  changes.save('password', { password: 'eagle2020' }, 'birdie18')
  await later()
  server.trouble.with = undefined
  expect(member().password).toBe('eagle2020')
  expect(changes.problem).toContain('Not saved yet.')

  changes.save('email', { email: 'ash@example.com' }, 'eagle2020')
  // The first wait repeats the old request unchanged, since it may or may not have taken effect.
  // Only when that is answered is the email planned, so it needs a second wait.
  await later()
  await later()
  const [first, again, next] = sent().map(({ fields }) => fields)
  expect(again).toEqual(first)
  expect(next).toMatchObject({ email: 'ash@example.com', oldpass: 'eagle2020' })
  expect(changes.problem).toBeUndefined()
  expect(member().email).toBe('ash@example.com')
})

it('holds back only the form that the server has refused', async () => {
  const changes = useAccountChangeService()
  // This address belongs to another member, so the server refuses it. Both forms go out in the
  // first request; then the email is marked as refused and the name is sent alone in the second.
  changes.save('email', { email: 'three@example.com' }, 'birdie18')
  changes.save('name', { firstname: 'Rowan', lastname: 'Ash' })
  await later()
  await later()
  expect(member()).toMatchObject({ last: 'Ash', email: 'rowan@example.com' })
  expect(changes.find('email')?.refused).toEqual({ email: 'This email is already registered.' })
  expect(changes.find('name')).toBeUndefined()
})

it('sends changes when the app is paused, and drops them when the member signs out', async () => {
  const changes = useAccountChangeService()
  changes.save('name', { firstname: 'Rowan', lastname: 'Ash' })
  broadcast('app:paused')
  // 100 ms is far below the gathering time, so only the pause can have sent the change.
  await vi.advanceTimersByTimeAsync(100)
  expect(member().last).toBe('Ash')

  changes.save('name', { firstname: 'Rowan', lastname: 'Birch' })
  useLoginService().logout()
  await later()
  expect(member().last).toBe('Ash')
})

it('saves what is being sent and what still waits before the member signs out', async () => {
  const changes = useAccountChangeService()
  // The password request stays without an answer until `answer` is called, so the email is saved
  // while it is still running.
  const answer = server.holdReplies('transaction.cgi')
  changes.save('password', { password: 'eagle2020' }, 'birdie18')
  await later()
  // The server still has the old password, so that is the one which the member has typed.
  changes.save('email', { email: 'ash@example.com' }, 'birdie18')
  // Leaving waits for the running request and then sends the email. By then the accepted password
  // has replaced the typed one, so the second request carries eagle2020 as the old password.
  const left = useLoginService().leave()
  answer()
  await later()
  await left
  expect(member()).toMatchObject({ password: 'eagle2020', email: 'ash@example.com' })
  expect(useLoginService().isLoggedIn()).toBe(false)
})

it('signs the member out after three seconds, even if the server doesn’t answer', async () => {
  server.holdReplies('transaction.cgi')
  useAccountChangeService().save('name', { firstname: 'Rowan', lastname: 'Ash' })
  void useLoginService().leave()
  // Checks both sides of the limit: still signed in after 2900 ms, signed out after 3100 ms.
  await vi.advanceTimersByTimeAsync(2900)
  expect(useLoginService().isLoggedIn()).toBe(true)
  await vi.advanceTimersByTimeAsync(200)
  expect(useLoginService().isLoggedIn()).toBe(false)
})

it('never undoes a newer change from elsewhere with one that has waited for a connection', async () => {
  const changes = useAccountChangeService()
  const settings = useSettingsService()
  changes.save('name', { firstname: 'Rowan', lastname: 'Ash' })
  changes.save('phone', { homephone: '2015550123' })
  settings.setOnline(false)
  // Going offline stopped the timer, so nothing is sent in this minute, and the changes become old
  // enough to be compared with the server's record first.
  await vi.advanceTimersByTimeAsync(60_000)
  Object.assign(member(), { phone: '(201) 555-0199' })
  settings.setOnline(true)
  await later()
  // The phone on record now differs both from the value before the save and from the saved one, so
  // the member's change is dropped. The last name is still as it was before the save, so that
  // change is sent.
  expect(member()).toMatchObject({ last: 'Ash', phone: '(201) 555-0199' })
  expect(changes.account.homephone).toBe('(201) 555-0199')
})

it('says that a change isn’t saved if the game refuses it without naming a field', async () => {
  const changes = useAccountChangeService()
  // The error names no field, so no form can be blamed and both the change and a general problem
  // remain. No repeat is planned after such a refusal; the change goes out again when the app
  // becomes active.
  server.replies['myaccount.cgi'] = { error: 'Busy.' }
  changes.save('name', { firstname: 'Rowan', lastname: 'Ash' })
  await later()
  expect(changes.problem).toBe('Not saved yet.')
  delete server.replies['myaccount.cgi']
  broadcast('app:active')
  await later()
  expect([member().last, changes.problem]).toEqual(['Ash', undefined])
})
