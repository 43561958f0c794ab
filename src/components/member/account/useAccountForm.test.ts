/*
 * Runs the account forms against a test server: each test opens a form, types into it, submits it
 * and then looks at the server's member, the requests sent or the state of the form. Popups are
 * mocked, so the answer to the deletion question comes from the test. Tests that follow a saved
 * change use fake timers, because the change is sent some time after the form has closed.
 */
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { ask } from '@/components/layout/popup'
import { useLoginService } from '@/components/login/LoginService'
import { openScreen } from '../../../../tests/openScreen'
import { playAs } from '../../../../tests/playAs'
import { useAccountForm } from './useAccountForm'

// Vitest moves this call above the imports, so the forms get the mocked popups too.
vi.mock('@/components/layout/popup', () => ({ ask: vi.fn(), tell: vi.fn() }))

let server: Awaited<ReturnType<typeof playAs>>
/**
 * A function, because every test gets a new server and the record must be read at the time of the
 * check.
 */
const member = () => server.world.members.get(5001)!
/**
 * This signal never aborts, as nothing keeps its controller. All submits here count as made on a
 * screen that stays open.
 */
const visit = new AbortController().signal

beforeEach(async () => {
  server = await playAs('rowan', '1501')
  // The reset also clears the recorded calls, which two of the tests read. A test that sets no
  // answer of its own confirms every question.
  vi.mocked(ask).mockReset().mockResolvedValue('confirm')
})

const open = () => openScreen('/member/account', useAccountForm)

it('deletes the account only with the right password and after the last question, and then signs out', async () => {
  const { screen, router } = await open()
  const tryWith = async (oldpass: string, answer: string) => {
    vi.mocked(ask).mockResolvedValue(answer)
    await screen.editAccount('delete')
    screen.form.oldpass = oldpass
    await screen.submit(visit)
    return [!!member().deleted, useLoginService().isLoggedIn()]
  }
  // The question comes before the password check, so a wrong password has to fail even after
  // "confirm".
  expect(await tryWith('bogey99', 'confirm')).toEqual([false, true])
  // Here the password is right, and only the answer stops the deletion.
  expect(await tryWith('birdie18', 'cancel')).toEqual([false, true])
  expect(vi.mocked(ask).mock.lastCall![0].text).toContain(
    'lose access to all of your teams, remaining prepaid trades and QOR Fantasy Buck$.',
  )
  expect(await tryWith('birdie18', 'confirm')).toEqual([true, false])
  expect(router.currentRoute.value.path).toBe('/')
})

it('sends no change that the member has canceled, and never keeps a password in the form', async () => {
  const { screen } = await open()
  // The timers must be faked before the submit, or the change could be sent while the form is
  // opened again.
  vi.useFakeTimers()
  await screen.editAccount('name')
  screen.form.fullname = 'Rowan Ash'
  await screen.submit(visit)
  // The member opens the form again before the change is sent, and closes it.
  await screen.editAccount('name')
  expect(screen.form.fullname).toBe('Rowan Ash')
  // Closing without a submit drops the waiting name change as well, which is why the last name is
  // still 'Pike' at the end.
  screen.close()

  await screen.editAccount('email')
  Object.assign(screen.form, { email: 'ash@example.com', oldpass: 'birdie18' })
  screen.close()
  expect(screen.form).toMatchObject({ email: '', oldpass: '' })
  // Twice the time in which the other tests see a change arrive, so one that was wrongly kept
  // would have been sent by now.
  await vi.advanceTimersByTimeAsync(6000)
  vi.useRealTimers()
  expect(member()).toMatchObject({ last: 'Pike', email: 'rowan@example.com' })
})

it('keeps the form open after a wrong password, and leads to the recovery after the fourth', async () => {
  const { screen, router } = await open()
  await screen.editAccount('email')
  const isOpen = []
  // Three wrong passwords are allowed. The fourth raises the count above the limit and closes the
  // form.
  for (const oldpass of ['bogey1', 'bogey2', 'bogey3', 'bogey4']) {
    Object.assign(screen.form, { email: 'ash@example.com', oldpass })
    await screen.submit(visit)
    isOpen.push(screen.isOpen.value)
  }
  expect(isOpen).toEqual([true, true, true, false])
  // The form doesn't wait for the move to the recovery page, so the submit can end before the
  // route has changed.
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe('/member/forgot'))
})

const canada = { address: '1 New Road', city: 'Lower Birchmount', state: 'ON', postalcode: 'k1a 0b1' }
const hint = { passhintquestion: 'Pet?', passhintanswer: 'Rex' }
const oldpass = 'birdie18'

it.each([
  ['name', { fullname: 'Rowan Ash Pike' }, { firstname: 'Rowan Ash' }],
  ['address', canada, { ...canada, postalcode: 'K1A 0B1', country: 'CA' }],
  ['phone', { homephone: '+1 (201) 555-0123' }, { homephone: '2015550123' }],
  ['email', { email: 'ash@example.com', oldpass }, { email: 'ash@example.com', oldpass }],
  ['password', { password: ' eagle2 ', oldpass, ...hint }, { password: ' eagle2 ', oldpass, ...hint }],
] as const)('saves the form "%s" with %j as %j', async (name, typed, saved) => {
  const { screen } = await open()
  vi.useFakeTimers()
  // Real timers come back even if an expectation fails, so later tests aren't left with a stopped
  // clock.
  onTestFinished(() => void vi.useRealTimers())
  await screen.editAccount(name)
  Object.assign(screen.form, typed)
  await screen.submit(visit)
  await vi.advanceTimersByTimeAsync(3000)
  // Other requests may have been sent as well; the last one to this path carries the change.
  const { fields } = server.sent.findLast(({ path }) => path.endsWith('/myaccount.cgi'))!
  expect(fields).toMatchObject(saved)
})

const seattle = { address: '1 New Road', city: 'Fernhaven', state: 'WA', postalcode: '98101' }
/**
 * One character over the limit of 30.
 */
const long = 'x'.repeat(31)

it.each([
  ['live', 'name', { fullname: `Ann ${long}` }, { fullname: 'Cannot exceed 30 characters.' }],
  ['live', 'password', { password: 'eagle' }, { password: 'Must be at least 6 characters.' }],
  [
    'live',
    'password',
    { password: 'eagle2', passhintanswer: long },
    { passhintanswer: 'Cannot exceed 30 characters.' },
  ],
  // One of this member's teams has a package that isn't sold in Washington. That counts only before the season.
  ['picking', 'address', seattle, { state: 'Access denied for Washington residents.' }],
  ['live', 'address', seattle, {}],
] as const)(
  'in the scene "%s", the form "%s" with %j has the problems %j',
  async (scene, name, typed, problems) => {
    // Replaces the server from `beforeEach`. The scene decides whether the season has started, and
    // with it whether the state is checked.
    server = await playAs('premium', '1513', scene)
    const { screen } = await open()
    await screen.editAccount(name)
    Object.assign(screen.form, typed)
    await screen.submit(visit)
    expect(screen.invalid.value).toEqual(problems)
    // A form without problems has closed by now, and one with problems stays open to be corrected.
    expect(screen.isOpen.value).toBe(Object.keys(problems).length > 0)
  },
)

it('a form that the server has refused opens with the reason and what was typed', async () => {
  const { screen } = await open()
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  await screen.editAccount('email')
  Object.assign(screen.form, { email: 'three@example.com', oldpass })
  // This submit succeeds and closes the form. The refusal arrives only when the change is sent, so
  // it shows at the next opening.
  await screen.submit(visit)
  await vi.advanceTimersByTimeAsync(3000)
  await screen.editAccount('email')
  expect(screen.invalid.value).toEqual({ email: 'This email is already registered.' })
  // The address is filled in again, but the current password has to be typed anew.
  expect(screen.form).toMatchObject({ email: 'three@example.com', oldpass: '' })
})

it('a deletion whose reply was lost can be repeated, though the password can no longer be checked', async () => {
  const { screen } = await open()
  await screen.editAccount('delete')
  screen.form.oldpass = oldpass
  // With 'lost' the server carries out the request and only the reply goes missing. The automatic
  // repeat loses its reply too, so the deletion remains unanswered.
  server.trouble.with = (path) => (path.endsWith('/myaccount.cgi') ? 'lost' : undefined)
  await screen.submit(visit)
  expect([!!member().deleted, useLoginService().isLoggedIn()]).toEqual([true, true])
  server.trouble.with = undefined
  // The form is still open, and this second submit repeats the kept request without checking the
  // password.
  await screen.submit(visit)
  expect(useLoginService().isLoggedIn()).toBe(false)
  // The member isn't told that their sign-in has expired.
  const questions = vi.mocked(ask).mock.calls.map(([{ title }]) => title)
  expect(questions).toEqual(['Confirm Deletion', 'Confirm Deletion'])
})

it('a lost connection doesn’t count as a wrong password', async () => {
  const { screen } = await open()
  await screen.editAccount('email')
  server.trouble.with = () => 'dropped'
  // Four tries would lock the member out if a dropped connection counted as a wrong password.
  for (const _ of [1, 2, 3, 4]) {
    Object.assign(screen.form, { email: 'ash@example.com', oldpass })
    await screen.submit(visit)
  }
  expect([screen.isOpen.value, screen.invalid.value]).toEqual([true, {}])
})
