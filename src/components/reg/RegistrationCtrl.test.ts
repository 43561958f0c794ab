/*
 * Takes visitors and members through the sign-up, from the first form to the paid order, against a
 * server started in the test. The controllers, stores and router are the real ones, but no
 * template is rendered: a screen here is just its setup function. A test first calls `start`,
 * which picks the part of the season and the user, and may then fill the form store. `open` mounts
 * a small app at an address, and its `at` waits for a screen and returns the controller to work
 * with. The results are read from the address, the form, the collected notices and the requests
 * that the server has received.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { createApp, defineComponent, h, provide } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { broadcast, forgetListeners, listen } from '@/app/events'
import { useSettingsService } from '@/app/settings/SettingsService'
import { placeKey } from '@/app/usePlace'
import { useGameService } from '@/components/game/GameService'
import { ask } from '@/components/layout/popup'
import { useLoginService } from '@/components/login/LoginService'
import { useRegistrationPromoService } from '@/components/payment/offers/RegistrationPromoService'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import { blankRoster } from '@/components/team/lineupRecord'
import { refusedNames } from '../../../local/service/data/names'
import { startGameServer } from '../../../tests/gameServer'
import { payByCard } from '../../../tests/payByCard'
import { RegistrationPackageCtrl } from './package/RegistrationPackageCtrl'
import { RegistrationAccountCtrl } from './RegistrationAccountCtrl'
import { RegistrationCtrl } from './RegistrationCtrl'
import { useRegistrationFormService } from './RegistrationFormService'
import { RegistrationRosterCtrl } from './team/RegistrationRosterCtrl'
import { RegistrationTeamCtrl } from './team/RegistrationTeamCtrl'
import { useRegistrationChoice } from './useRegistrationChoice'
import { useSignUp, type SignUp } from './useSignUp'
import { useStartForm } from './useStartForm'

// Vitest runs this call before the imports, so the controllers get the mocked `ask`, too. A test
// that expects a question has to set the answer itself.
vi.mock('@/components/layout/popup')

/**
 * The keys have no `/member`, so one entry serves visitors and members: `/member/reg/package` is
 * looked up as `/reg/package`. An address without an entry, such as `/auth/reg/restricted`, opens
 * without a controller, and a test can then check the path only.
 */
const screens = {
  '/auth/reg': useStartForm,
  '/reg/account': RegistrationAccountCtrl,
  '/reg/newteam': RegistrationRosterCtrl,
  '/reg/newteam/form': RegistrationTeamCtrl,
  '/reg/newteam/players/B1': useRegistrationChoice,
  '/reg/package': RegistrationPackageCtrl,
}
type Screens = typeof screens

let server: ReturnType<typeof startGameServer>
/** The texts of all notices that the member has seen, without repeats. */
let notices: Set<string>
/**
 * Nobody keeps the controller of this signal, so it can't be aborted. Code such as `save`, which
 * stops when its visit has ended, therefore runs to its end here.
 */
const visit = new AbortController().signal
/**
 * Looks up the store at each call instead of keeping the object, because the store belongs to the
 * active Pinia, and one test replaces that to restart the app.
 */
const form = () => useRegistrationFormService().getDetails()

beforeEach(() => {
  // Removes the calls and the answer of the test before. Otherwise the checks that count the
  // questions would depend on the order of the tests.
  vi.mocked(ask).mockReset()
  notices = new Set()
})

/** Starts the app in this part of the season, and signs the user in, except "a visitor". */
async function start(scene: string, user: string) {
  server = startGameServer(scene)
  await launch()
  if (user !== 'a visitor')
    await useLoginService().login({ email: `${user}@example.com`, password: 'birdie18' })
  // Forgets the requests of the launch and the sign-in, so that a test counts only what it has
  // caused itself.
  server.sent.length = 0
}

/**
 * Separate from `start`, because a restarted app must load everything again while the server keeps
 * its accounts and teams. The listener reads the variable `notices` at each event, so it fills the
 * current set even after `beforeEach` has replaced it.
 */
async function launch() {
  await vi.waitUntil(() => useSettingsService().started)
  await useGameService().load()
  await usePaymentService().init()
  listen('flash:message', (messages) => {
    for (const one of messages) notices.add(String((one as { text: unknown }).text))
  })
}

/** Opens a screen of the sign-up. When the address changes, opens the next screen as the app does. */
async function open(address: string) {
  // One route takes every address and draws nothing. The components below choose the screen from
  // the path, so redirects by the sign-up code work without the real route table.
  const routes = [{ path: '/:rest(.*)*', component: { render: () => null } }]
  const router = createRouter({ history: createMemoryHistory(), routes })
  // The address must be set before the app is mounted, since the first screen is chosen from it
  // during the mount.
  await router.push(address)
  const path = () => router.currentRoute.value.path
  let shown: { path: string; screen: unknown } | undefined
  let signUp!: SignUp

  // Tells the code below it at which address it is. The address is read once in `setup`, which is
  // enough because each `Place` has its address as its key: a new address creates a new `Place`.
  // For `/reg/newteam/players/B1` the `rosterId` is `B1`, and for an address without `/players/`
  // it is empty.
  const Place = defineComponent({
    props: { address: { type: String, required: true } },
    setup({ address }, { slots }) {
      const rosterId = address.split('/players/')[1] ?? ''
      provide(placeKey, { state: '', address, template: '', params: { rosterId }, query: {} })
      return () => slots.default!()
    },
  })
  // Runs the controller inside a component's `setup`, so that its injections and lifecycle hooks
  // work. `shown` records the path together with the controller, so that `at` can tell a new
  // screen from the one before.
  const Screen = defineComponent(() => {
    const here = path()
    const setup = screens[here.replace('/member', '') as keyof Screens]
    signUp = useSignUp()
    shown = { path: here, screen: setup?.() }
    return () => null
  })
  // Runs `RegistrationCtrl` once for the whole frame, before the setup of the screen inside it.
  // The key makes Vue replace the screen whenever the path changes, while the frame stays.
  const Frame = defineComponent(() => {
    RegistrationCtrl()
    return () => h(Place, { key: path(), address: path() }, () => h(Screen))
  })
  // The part of the address that the frame stands for: `/member/reg/package` gives `/member/reg`.
  // The lookahead demands a slash or the end, so an address that merely starts with the same
  // letters doesn't match. Outside the sign-up, as at `/member/teams`, the result is undefined and
  // the frame is unmounted. A visitor who becomes a member changes from `/reg` to `/member/reg`
  // and so gets a new frame.
  const frame = () => /^(\/auth\/reg|\/member\/reg|\/reg)(?=\/|$)/.exec(path())?.[0]
  const App = defineComponent(
    () => () => frame() && h(Place, { key: frame(), address: frame()! }, () => h(Frame)),
  )
  // The app gets no Pinia of its own. Its stores fall back on the active one, which `start` and
  // `form` use as well, so the test and the screens share their state.
  const app = createApp(App).use(router)
  app.mount(document.createElement('div'))
  onTestFinished(() => app.unmount())

  return {
    close: () => app.unmount(),
    path,
    router,
    // A function, because each new screen replaces the value. A copy taken earlier would belong to
    // a screen that is gone.
    signUp: () => signUp,
    /** Waits until this screen is open, and returns its controller. */
    async at<Name extends keyof Screens>(name: Name) {
      // The path changes before Vue has set up the new screen. Without the second wait, this could
      // return the controller of the screen before. As `/member` is ignored here, a test that
      // expects a visitor to become a member must first wait for the full path.
      await vi.waitFor(() => expect(path().replace('/member', '')).toBe(name))
      await vi.waitUntil(() => shown?.path === path())
      return shown!.screen as ReturnType<Screens[Name]>
    },
  }
}

/** The account that a visitor types. */
const mary = {
  fullname: 'Mary Smith',
  email: 'mary@example.com',
  password: 'secret12',
  passhintquestion: 'Pet?',
  passhintanswer: 'Rex',
}

/** Puts golfers with a salary of 15 million each into the first places of the new lineup. */
function pickGolfers(count: number) {
  // Keeps a lineup that exists already. The golfers then fill the places from `B1` on, so six of
  // them cost 6 × 15 = 90 of the 100 million allowed.
  form().roster ??= blankRoster()
  for (const [place, { id, name }] of [...server.world.golfers.values()].slice(-count).entries()) {
    useRegistrationFormService().setPlayer(`B${place + 1}`, { id, name, salary: '15.0' })
  }
}

const orders = () =>
  server.sent.filter(({ path }) => path.includes('/register/confirm')).map(({ fields }) => fields)

it('a visitor becomes a member with a team, and finds nothing of it in the next sign-up', async () => {
  await start('picking', 'a visitor')
  payByCard()
  const app = await open('/auth/reg')
  const account = await app.at('/auth/reg')
  Object.assign(account.form, {
    fullname: 'Mary Smyth',
    email: 'mary@example.com',
    password: 'secret12',
    postalcode: '75001',
  })
  await account.signUp(visit)
  // The question alone isn't enough.
  account.form.passhintquestion = 'Pet?'
  await account.next()
  // No address is asked for, because the zip code was enough: the order below has the city and
  // state that belong to 75001. The question stays open until its answer is typed, too.
  expect(account.asks).toEqual({ address: false, question: true })
  Object.assign(account.form, { passhintquestion: 'Pet?', passhintanswer: 'Rex', optin: false })
  await account.next()

  await app.at('/reg/newteam')
  // Going back and correcting the full name must change the suggested team name as well. It is
  // made from all first names, so the last word of the full name is left out.
  app.router.back()
  await app.at('/auth/reg')
  form().fullname = 'Mary Ann Smith'
  app.router.forward()
  const lineup = await app.at('/reg/newteam')
  expect([lineup.name.value, lineup.hint.value, lineup.isComplete.value]).toEqual([
    'Team Mary Ann',
    'name',
    false,
  ])
  pickGolfers(6)
  expect([lineup.total.value, lineup.isComplete.value]).toEqual(['90.0', true])
  // A name that the game would refuse doesn't get to the payment, and an empty one becomes the suggested name.
  lineup.name.value = '_'
  lineup.checkRoster()
  expect([app.path(), [...notices]]).toEqual(['/reg/newteam', ['Invalid team name provided.']])
  lineup.name.value = ' '
  lineup.settle()
  expect(form().teamname).toBe('Team Mary Ann')
  lineup.name.value = '  Birdie   Bunch '
  lineup.checkRoster()

  const { offer, pay, before } = await app.at('/reg/package')
  expect(before.value).toBe('/reg/newteam')
  offer.choosePackage('100070')
  await pay(offer.ways[0])
  const { id, name, code } = useLoginService().getSelectedTeam()!
  expect([name, code]).toEqual(['Birdie Bunch', 'C'])
  expect(app.path()).toMatch(new RegExp(`^/member/team/${id}/roster/confirm/\\w+`))
  // Compares the listed fields only. The unticked `optin` has to arrive as `N`, not as `false`.
  expect(orders()).toMatchObject([
    {
      firstname: 'Mary Ann',
      lastname: 'Smith',
      city: 'Marrowby',
      state: 'TX',
      country: 'US',
      passhintanswer: 'Rex',
      optin: 'N',
      creditcardnumber: '4111111111111111',
      package: '100070',
    },
  ])
  expect(server.world.sales.at(-1)!.total).toBe('19.95')
  expect(form()).toEqual({})
  expect(ask).not.toHaveBeenCalled()
})

it.each([
  ['rowan', ['Basic', 'Starter', 'Complete', 'Annual Season Pass'], undefined],
  // This member has three teams. One of them is Basic, and the game allows no more.
  ['three', ['Basic (Only 1 team allowed)', 'Starter', 'Complete', 'Annual Season Pass'], undefined],
  ['pass', ['Use my "Season Pass" subscription', 'Starter', 'Complete'], 'seasonpass'],
])('offers %s the packages %j', async (user, packages, chosen) => {
  await start('live', user)
  // Without a team name, the page of packages would send the member back to the form for it.
  form().teamname = 'Birdie Bunch'
  const { offer } = await (await open('/member/reg/package')).at('/reg/package')
  // The reason is empty for a package that can be bought, and `trim` then removes the space after
  // the name. A member with an unused season pass finds it in place of the offer to buy one, and
  // already chosen.
  expect(offer.packages.map(({ offer, reason }) => `${offer.name} ${reason}`.trim())).toEqual(packages)
  expect(offer.choice.package?.id).toBe(chosen)
})

it.each([
  // Each row: scene, member, opened address, the address that the member sees, and the notice.
  ['live', 'rowan', '/member/reg/newteam', '/member/reg/newteam/form', ''],
  ['live', 'rowan', '/member/reg/package', '/member/reg/newteam/form', ''],
  ['picking', 'rowan', '/member/reg/newteam/form', '/member/reg/newteam', ''],
  ['picking', 'rowan', '/member/reg/package', '/member/reg/newteam', ''],
  [
    'live',
    'basic',
    '/member/reg/newteam/form',
    '/member/teams',
    'You have 4 teams, as many as there can be.',
  ],
  ['off-season', 'rowan', '/member/reg/newteam', '/member/reg/unavailable', ''],
  ['live', 'blocked', '/member/reg/package', '/member/reg/restricted', ''],
  ['live', 'a visitor', '/reg/newteam/form', '/auth/reg', ''],
  ['off-season', 'a visitor', '/reg/account', '/auth/reg/unavailable', ''],
])('in the scene "%s", leads %s from %s to %s. Notice: "%s"', async (scene, user, address, path, notice) => {
  await start(scene, user)
  // The new team has a name, but no golfers. Only in "live", Rowan hasn't typed anything.
  if (scene !== 'live' || user !== 'rowan') form().teamname = 'Birdie Bunch'
  // The visitor has typed everything, but the server hasn't checked it.
  if (user === 'a visitor') Object.assign(form(), mary, { state: 'TX' })
  // The typed account alone doesn't open the later steps. As `acceptAccount` wasn't called, the
  // visitor is led to the start page.
  const app = await open(address)
  await vi.waitFor(() => expect(app.path()).toBe(path))
  // Compares the whole list, so a notice that nobody expects fails the test as well.
  await vi.waitFor(() => expect([...notices]).toEqual(notice ? [notice] : []))
})

/** Opens the packages for a member who has named the new team. */
async function openPackages(user: string, scene = 'live') {
  await start(scene, user)
  payByCard()
  form().teamname = 'Birdie Bunch'
  const app = await open('/member/reg/package')
  // Joins the helpers of the app with the controller of this first visit. After a change of
  // address, a test has to call `at` again, because these values still belong to the old screen.
  return { ...app, ...(await app.at('/reg/package')) }
}

it.each([
  ['rich', true],
  // This member lives in Washington, where high stakes packages aren't sold.
  ['restricted', false],
])('offers the high stakes package to %s: %s', async (user, isOffered) => {
  await start('live', user)
  server.world.switches.highStakes = true
  // `start` has loaded the game's details before the switch was set, so the app learns of it only
  // by loading them again.
  await useGameService().load()
  form().teamname = 'Birdie Bunch'
  const { offer } = await (await open('/member/reg/package')).at('/reg/package')
  expect(offer.packages.some(({ offer }) => offer.name === 'Rada Duzedi')).toBe(isOffered)
})

it('a member with an unused season pass can choose another package, also after a look at the rules', async () => {
  const { offer, router, at } = await openPackages('pass')
  offer.choosePackage('100069')
  await router.push('/member/reg/rules')
  await router.push('/member/reg/package')
  // The way over the rules has created a new controller. It must keep the package chosen before,
  // and not preselect the season pass again.
  expect((await at('/reg/package')).offer.choice.package?.name).toBe('Starter')
})

it('each of a member’s orders has the account as the game has it now, and the form never gets it', async () => {
  const { at, router, ...first } = await openPackages('rowan')
  first.offer.choosePackage('100068')
  await first.pay()
  await router.push('/member/reg/newteam/form')
  const { form: typed, validate } = await at('/reg/newteam/form')
  typed.teamname = ' Bunker   Busters '
  validate()
  const { offer, pay } = await at('/reg/package')
  // The second sign-up must not take over the team or the package of the first.
  expect([useLoginService().getSelectedTeam(), offer.choice.package]).toEqual([undefined, undefined])
  offer.choosePackage('100069')
  // The member has moved since, and has changed their address on another device.
  server.world.members.get(5001)!.city = 'Newbury'
  // The form has no account fields, even after an order. So the city in the second order can't
  // come from an old copy there, but has to be the one that the server has now.
  expect(Object.keys(form())).toEqual(['teamname', 'basket'])
  await pay(offer.ways[0])
  const account = { email: 'rowan@example.com', password: 'birdie18', passhintanswer: 'Pebbles' }
  expect(orders()).toMatchObject([
    { ...account, city: 'Marrowby', teamname: 'Birdie Bunch', package: '100068' },
    { ...account, city: 'Newbury', teamname: 'Bunker Busters', package: '100069' },
  ])
})

it('after a lost reply, a member gets the team that they have paid for, even if sign-ups have closed', async () => {
  const { offer, pay, path } = await openPackages('rowan')
  offer.choosePackage('100070')
  // With `lost`, the server carries out the order, but the app gets no reply. The app can't know
  // then whether the team exists.
  server.trouble.with = (path) => (path.includes('confirm') ? 'lost' : undefined)
  await pay(offer.ways[0])
  server.trouble.with = undefined
  // After a failed order the app loads the calendar. Sign-ups close after that.
  await useGameService().load()
  server.world.switches.registration = false
  await useGameService().load()
  // That something doesn't happen can't be awaited. This short pause gives a redirect to the
  // closed sign-up the time to happen, and the next line checks that the member is still here.
  await new Promise((done) => setTimeout(done, 20))
  expect(path()).toBe('/member/reg/package')
  await pay(offer.ways[0])
  expect(path()).toContain('/roster/confirm/')
  // Still one sale: the second tap has found the paid team instead of buying another.
  expect(server.world.sales).toHaveLength(1)
})

it('an expired promo code is removed, so that the next try is an order at the usual price', async () => {
  const { offer, pay } = await openPackages('rowan')
  offer.takePromo(await useRegistrationPromoService().verify('SPRING10', 'registration'))
  expect(offer.totals.price).toBe(9.95)
  // The code expires only after the app has accepted it at 9.95. So it is the order that gets
  // refused, and the app has to return to 19.95 by itself.
  server.world.switches.promos = 0
  await pay(offer.ways[0])
  await vi.waitFor(() => expect(offer.totals.price).toBe(19.95))
})

it('a visitor whose team name is refused after the payment continues as a member, at no cost', async () => {
  await start('live', 'a visitor')
  payByCard()
  Object.assign(form(), {
    fullname: 'Mary Smith',
    firstname: 'Mary',
    lastname: 'Smith',
    email: 'mary@example.com',
    password: 'secret12',
    state: 'TX',
    passhintquestion: 'Pet?',
    passhintanswer: 'Rex',
    teamname: refusedNames[0],
  })
  // Does what the start page does after the server's check. Without it, the visitor couldn't open
  // the packages directly.
  useRegistrationFormService().acceptAccount()
  const app = await open('/reg/package')
  const { offer, pay } = await app.at('/reg/package')
  offer.choosePackage('100070')
  await pay(offer.ways[0])
  // The full path has to be awaited first. `at` ignores `/member` and would be content with the
  // visitor's old screen.
  await vi.waitFor(() => expect(app.path()).toBe('/member/reg/package'))
  const { isPaid, before } = await app.at('/reg/package')
  expect([isPaid.value, before.value]).toEqual([true, '/member/reg/newteam/form'])

  vi.mocked(ask).mockResolvedValue('cancel')
  await app.signUp().cancelRegistration()
  expect(vi.mocked(ask).mock.lastCall![0].text).toContain('Your payment stands')
  expect(app.path()).toBe('/member/reg/package')
})

it('a member isn’t charged for golfers who were picked too late for this week', async () => {
  const { router, at, path } = await openPackages('rowan', 'closing')
  pickGolfers(6)
  await router.push('/member/reg/package')
  const { offer, pay } = await at('/reg/package')
  offer.choosePackage('100070')
  // Moves the clock past the end of the lineup selection while the packages are open. Only `Date`
  // is replaced: with fake timers, `waitFor` and the app's own delays would stand still.
  vi.useFakeTimers({ now: Date.now() + 21 * 60_000, toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  await pay(offer.ways[0])
  expect(orders()).toEqual([])
  await vi.waitFor(() => expect(path()).toBe('/member/reg/newteam/form'))
  expect(notices).toContain(
    'Lineup selection has ended. Your team starts without the golfers that you picked.',
  )
  // Only the golfers are dropped. The name stays, so the member can go on without typing it again.
  expect([form().teamname, form().roster]).toEqual(['Birdie Bunch', undefined])
})

it.each([
  // Each row: member, what they have typed, whether they are asked, their answer, and where they are then.
  ['rowan', {}, false, 'cancel', '/member/teams'],
  ['rowan', { teamname: 'Birdie Bunch' }, true, 'ok', '/member/teams'],
  ['rowan', { teamname: 'Birdie Bunch' }, true, 'cancel', '/member/reg/newteam/form'],
  ['a visitor', { email: 'mary@example.com' }, true, 'ok', '/auth/login'],
  ['a visitor', { email: 'mary@example.com' }, true, 'cancel', '/reg/account'],
])('%s cancels a sign-up with %j, is asked: %s, answers "%s" and sees %s', async (...row) => {
  const [user, typed, isAsked, answer, path] = row
  await start('live', user)
  vi.mocked(ask).mockResolvedValue(answer)
  const app = await open(user === 'a visitor' ? '/reg/account' : '/member/reg/newteam/form')
  await vi.waitUntil(() => app.signUp())
  Object.assign(form(), typed)
  await app.signUp().cancelRegistration()
  await vi.waitFor(() => expect(app.path()).toBe(path))
  expect(ask).toHaveBeenCalledTimes(isAsked ? 1 : 0)
  // After "ok" the typed fields must be gone, and after "cancel" they must still be there. In the
  // first row nothing is typed, so `every` is true for the empty list. That row's answer "cancel"
  // isn't used either: the member leaves without a question.
  expect(Object.keys(typed).every((name) => name in form())).toBe(answer !== 'ok')
})

const accountOf = (user: string) => ({ email: `${user}@example.com`, password: 'birdie18' })

it.each([
  ['a new account', { ...mary, postalcode: '75001' }, '/reg/newteam', 'US'],
  ['a new account in Canada', { ...mary, postalcode: 'K1A 0B1' }, '/reg/newteam', 'CA'],
  ['a new account in a barred state', { ...mary, postalcode: '85001' }, '/auth/reg/restricted', 'US'],
  ['a member’s account', accountOf('rowan'), '/member/reg/newteam', undefined],
  ['the account of a member in a barred state', accountOf('blocked'), '/member/reg/restricted', undefined],
])('a sign-up that starts with %s continues at the right place', async (_, typed, path, country) => {
  await start('picking', 'a visitor')
  const app = await open('/auth/reg')
  const { form, signUp } = await app.at('/auth/reg')
  Object.assign(form, typed)
  await signUp(visit)
  await vi.waitFor(() => expect(app.path()).toBe(path))
  // The country follows from the postal code: `K1A 0B1` gives `CA`. Those who sign in to an
  // existing account have typed none, and the form gets none from their account.
  expect(form.country).toBe(country)
})

it('a visitor who has a team already is told so, if the app was closed before it could confirm the order', async () => {
  await start('live', 'a visitor')
  payByCard()
  Object.assign(form(), mary, { firstname: 'Mary', lastname: 'Smith', state: 'TX', teamname: 'Birdie Bunch' })
  useRegistrationFormService().acceptAccount()
  const { at, close } = await open('/reg/package')
  const { offer, pay } = await at('/reg/package')
  offer.choosePackage('100070')
  server.trouble.with = (path) => (path.includes('confirm') ? 'lost' : undefined)
  await pay(offer.ways[0])
  server.trouble.with = undefined

  // After a failed order the app loads the calendar. Let it finish, or it would go on in the restarted app.
  await useGameService().load()
  close()
  // The order matters: the old stores must hear of the pause before their listeners are removed.
  // The new Pinia then starts with empty stores, while the server still has the account and team
  // from the order whose reply was lost.
  broadcast('app:paused')
  forgetListeners()
  setActivePinia(createPinia())
  await launch()
  const app = await open('/auth/reg')
  const account = await app.at('/auth/reg')
  Object.assign(account.form, mary, { postalcode: '75001' })
  await account.signUp(visit)
  expect(app.path()).toBe('/member/teams')
  expect(notices).toContain('You have a team already. Check it before you buy more.')
})

it('a golfer who is picked for the new lineup replaces only the one in their place', async () => {
  await start('picking', 'rowan')
  pickGolfers(6)
  const [, ...others] = form().roster!
  const app = await open('/member/reg/newteam/players/B1')
  const choice = await app.at('/reg/newteam/players/B1')
  expect(choice.title).toBe('Available: $25.0')
  const expensive = { id: 33010, name: 'Marsh, Alden', salary: '25.1' }
  // The salary doesn't prevent a pick: 25.1 is allowed although only 100 − 5 × 15 = 25.0 is left.
  // Only a locked golfer is refused. The lineup then costs 100.1, so it isn't complete, and a
  // notice names the excess.
  expect([choice.canPick(expensive), choice.canPick({ ...expensive, locked: true })]).toEqual([true, false])
  choice.pick(expensive)
  const lineup = await app.at('/reg/newteam')
  expect(form().roster).toEqual([{ id: 'B1', player: expensive }, ...others])
  expect([lineup.total.value, lineup.isComplete.value]).toEqual(['100.1', false])
  await vi.waitFor(() => expect([...notices]).toEqual(['$0.1 over the $100 salary cap.']))
})

it('tells in the last hours when sign-ups end', async () => {
  await start('last-hours', 'rowan')
  await open('/member/reg/newteam')
  await vi.waitFor(() => expect([...notices]).toEqual(['Signups end in 3 hours']))
})

it('forgets what a visitor has typed when sign-ups close, so that they can leave without a question', async () => {
  await start('live', 'a visitor')
  const { form } = await (await open('/auth/reg')).at('/auth/reg')
  Object.assign(form, mary)
  server.world.switches.registration = false
  await useGameService().load()
  // Checks the object that the screen got before the closing. It has to be emptied in place,
  // because a new object in the store would leave the old entries on the screen.
  expect(form).toEqual({})
})

it('marks a wrong password until the next try, which signs the member in', async () => {
  await start('picking', 'a visitor')
  const app = await open('/auth/reg')
  const { form, invalid, signUp } = await app.at('/auth/reg')
  Object.assign(form, accountOf('rowan'), { password: 'birdie19' })
  await signUp(visit)
  expect([app.path(), Object.keys(invalid.value)]).toEqual(['/auth/reg', ['password']])
  form.password = 'birdie18'
  // Every request fails now, so the server says nothing about the password. The old mark must
  // disappear all the same, since it belonged to the try before.
  server.trouble.with = () => 'dropped'
  await signUp(visit)
  expect([app.path(), invalid.value]).toEqual(['/auth/reg', {}])
  server.trouble.with = undefined
  await signUp(visit)
  expect([app.path(), invalid.value]).toEqual(['/member/reg/newteam', {}])
})

const phoenix = { address: '1 New Road', city: 'Cactus Hollow', state: 'AZ', postalcode: '85001' }
const marrowby = { city: 'Marrowby', state: 'TX', postalcode: '75001' }

// The last column is the number of account checks. A barred address that was typed ends `save`
// before the server is asked, hence 0. In the last row the typed address is allowed, and only the
// check reveals the member's own address, hence 1.
it.each([
  ['a new account', { ...mary, ...marrowby, address: '1 New Road' }, '/reg/newteam', 1],
  ['a new account in a barred state', { ...mary, ...phoenix }, '/auth/reg/restricted', 0],
  [
    'the account of a member in a barred state',
    { ...accountOf('blocked'), ...marrowby },
    '/member/reg/restricted',
    1,
  ],
])('the account details of %s lead to the right place', async (_, typed, path, checks) => {
  await start('picking', 'a visitor')
  // The screen sets `optin` to true only if it has no value yet. A visitor's earlier "no" has to
  // survive the opening of the page.
  form().optin = false
  const app = await open('/reg/account')
  const { form: account, save } = await app.at('/reg/account')
  Object.assign(account, typed)
  await save(visit)
  expect(app.path()).toBe(path)
  expect(server.sent.filter(({ path }) => path.endsWith('/checkauth.cgi'))).toHaveLength(checks)
  expect(account.optin).toBe(path.startsWith('/member') ? undefined : false)
})
