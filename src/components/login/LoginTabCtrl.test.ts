/*
 * Drives the sign-in, sign-up and password recovery controllers against a simulated game server
 * and checks where the visitor ends up and what they are told. Most tests go through `open`, which
 * starts the server and mounts a screen under `LoginTabCtrl`; they then disturb replies through
 * `server.trouble.with` and read `notices`, which follows the flash messages. The last two tests
 * use `openKept` instead, because what they check happens when a kept form leaves the screen.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { defineComponent, h, KeepAlive, nextTick, ref } from 'vue'
import { listen } from '@/app/events'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { ask } from '@/components/layout/popup'
import { usePasswordRecovery } from '@/components/member/account/usePasswordRecovery'
import { startGameServer } from '../../../tests/gameServer'
import { openPage, openScreen } from '../../../tests/openScreen'
import { playAs } from '../../../tests/playAs'
import { ForgotLoginCtrl } from './ForgotLoginCtrl'
import { LoginCtrl } from './LoginCtrl'
import { LoginRegisterCtrl } from './LoginRegisterCtrl'
import { useLoginService } from './LoginService'
import { LoginTabCtrl } from './LoginTabCtrl'

// Vitest hoists this call above the imports, so the controllers receive the mocked `ask` too and
// no popup waits for an answer.
vi.mock('@/components/layout/popup')

let server: ReturnType<typeof startGameServer>
/** The notices that are on the screen. */
let notices: string[]
/**
 * Nothing aborts this signal, so a request that fails in these tests fails for another reason.
 */
const visit = new AbortController().signal

/**
 * The order matters: the settings must have started before the game is loaded, and the game is
 * loaded before the controller's setup runs and can read it.
 */
async function open<Screen>(address: string, setup: () => Screen, scene?: string) {
  server = startGameServer(scene)
  await vi.waitUntil(() => useSettingsService().started)
  await useGameService().load()
  // Each event replaces the whole list, so an empty list means that the earlier notices have been
  // taken down.
  listen('flash:message', (messages) => {
    notices = messages.map((one) => String((one as { text: unknown }).text))
  })
  const { screen, router } = await openScreen(address, setup, {}, LoginTabCtrl)
  // `path` is a function because the route changes during a test; a plain value would keep the
  // first address.
  return { ...screen, router, path: () => router.currentRoute.value.path }
}

beforeEach(() => {
  notices = []
  // Clears the recorded calls, so that `not.toHaveBeenCalled` speaks for the current test alone.
  vi.mocked(ask).mockReset()
})

it('a member signs in after a wrong password and a lost connection, and Back doesn’t lead to the form', async () => {
  const { login, loginFailed, isRegistration, router, path } = await open('/auth/login', LoginCtrl)
  expect(isRegistration.value).toBe(true)
  const rowan = { email: 'rowan@example.com', password: 'birdie18' }
  await login({ ...rowan, password: 'birdie19' }, visit)
  expect([loginFailed.value, notices]).toEqual([true, ['Login failed. Please try again.']])

  // Without a reply, the password may be right, so it isn't marked.
  server.trouble.with = () => 'dropped'
  // The notice is the same as for the wrong password. What differs is `loginFailed`, which has to
  // go back to false.
  await login(rowan, visit)
  expect([loginFailed.value, notices]).toEqual([false, ['Login failed. Please try again.']])
  useSettingsService().setOnline(false)
  await login(rowan, visit)
  expect(notices).toEqual(['Connection failed. Check connection.'])
  useSettingsService().setOnline(true)
  server.trouble.with = undefined

  await login(rowan, visit)
  expect([path(), notices]).toEqual(['/member/teams', []])
  router.back()
  // `router.back()` returns no promise. Without this pause the path would be read before the
  // navigation could happen, and the check would pass even if Back led to the form.
  await new Promise((done) => setTimeout(done))
  expect(path()).toBe('/member/teams')
})

it('a visitor opens one account with the password typed last, even if the first reply is lost, and isn’t asked whether to leave', async () => {
  const { form, invalid, register, path } = await open('/auth/join', LoginRegisterCtrl)
  const ida = {
    fullname: 'Ida May Moss',
    password: 'albatross',
    passhintquestion: 'Pet?',
    passhintanswer: 'Rex',
  }
  Object.assign(form, { ...ida, email: 'rowan@example.com' })
  await register(visit)
  expect([Object.keys(invalid.value), notices]).toEqual([['email'], ['This email is already registered.']])

  form.email = 'ida@example.com'
  // Disturbs just the registration request, so that its failure is the one under test.
  server.trouble.with = (path) => (path.endsWith('/register/') ? 'lost' : undefined)
  await register(visit)
  expect([path(), notices]).toEqual(['/auth/join', ['Network error. Try again later.']])
  server.trouble.with = undefined
  form.password = 'eagle-eye'
  await register(visit)
  expect([path(), notices]).toEqual(['/member/teams', ['Welcome to Qorvanta.']])
  // A Map keeps insertion order, so the last value is the newest account. It must hold
  // "eagle-eye", not the "albatross" of the first attempt. The full name splits at its last space:
  // "Ida May" and "Moss".
  expect([...server.world.members.values()].at(-1)).toMatchObject({ first: 'Ida May', password: 'eagle-eye' })
  expect(useLoginService().getMember()).toMatchObject({ firstname: 'Ida May', lastname: 'Moss' })
  expect(ask).not.toHaveBeenCalled()
  expect(form).toMatchObject({ email: '', password: '' })
})

it.each([
  ['live', undefined],
  ['off-season', ''],
])(
  'in the scene "%s", the form for an account without a team names a closed season: %j',
  async (scene, season) => {
    const { closedSeason } = await open('/auth/join', LoginRegisterCtrl, scene)
    expect(closedSeason.value).toBe(season)
  },
)

it('a member who forgot their password answers the security question and is signed in', async () => {
  const { recovery, login, path } = await open('/auth/forgot', ForgotLoginCtrl)
  const { form, step, question, refused, getQuestion, checkAnswer } = recovery
  form.email = 'nobody@example.com'
  await getQuestion(visit)
  expect([step.value, refused.value, notices]).toEqual([1, true, ['Unknown email address provided.']])
  form.email = 'rowan@example.com'
  server.trouble.with = () => 'dropped'
  await getQuestion(visit)
  // A lost connection says nothing about the address, so `refused` is cleared while the form stays
  // at step 1.
  expect([step.value, refused.value, notices]).toEqual([1, false, ['Connection failed. Check connection.']])
  server.trouble.with = undefined
  await getQuestion(visit)
  expect([step.value, question.value]).toEqual([2, "What was your first pet's name?"])
  form.answer = 'Rex'
  await checkAnswer(visit)
  expect([step.value, refused.value, notices]).toEqual([2, true, ['Invalid answer provided.']])
  form.answer = 'Pebbles'
  await checkAnswer(visit)
  expect([step.value, refused.value]).toEqual([3, false])
  // No password was typed here: the right answer has put it into `form`, next to the address.
  await login(form, visit)
  expect([path(), useLoginService().getMember()?.firstname]).toEqual(['/member/teams', 'Rowan'])
})

/** Opens a form that the app keeps. `leave` shows another screen, `comeBack` shows the form again. */
async function openKept<Screen>(address: string, setup: () => Screen) {
  const isShown = ref(true)
  let screen!: Screen
  const Form = defineComponent(() => {
    // Runs inside a component so that the controller's lifecycle hooks attach to it. `KeepAlive`
    // keeps the instance, so the refs returned below stay those of the form after `comeBack`.
    screen = setup()
    return () => null
  })
  const Other = defineComponent(() => () => null)
  const Frame = defineComponent(() => {
    LoginTabCtrl()
    return () => h(KeepAlive, () => h(isShown.value ? Form : Other))
  })
  await openPage(address, Frame)
  const show = (on: boolean) => {
    isShown.value = on
    // Resolves after the re-render, when the hooks for leaving or returning have been called.
    return nextTick()
  }
  return { ...screen, leave: () => show(false), comeBack: () => show(true) }
}

it('keeps no password in a form that the visitor has left', async () => {
  startGameServer()
  const { form, loginFailed, leave, comeBack } = await openKept('/auth/login', LoginCtrl)
  Object.assign(form, { email: 'rowan@example.com', password: 'birdie18' })
  // Set by hand, so no failed request is needed to show that leaving resets the mark.
  loginFailed.value = true
  await leave()
  await comeBack()
  expect([form, loginFailed.value]).toEqual([{ email: '', password: '' }, false])
})

it('fills in the address of a member who recovers their password, and forgets the password afterwards', async () => {
  await playAs('rowan', '1501')
  const { form, step, leave, ...recovery } = await openKept('/member/forgot', usePasswordRecovery)
  expect(form.email).toBe('rowan@example.com')
  await recovery.getQuestion(visit)
  form.answer = 'Pebbles'
  await recovery.checkAnswer(visit)
  expect([form.password, step.value]).toEqual(['birdie18', 3])
  await leave()
  // Retries, as the fields may be emptied later than the single tick that `leave` waits for.
  await vi.waitFor(() => expect(form).toMatchObject({ password: '', answer: '' }))
  expect(step.value).toBe(1)
})
