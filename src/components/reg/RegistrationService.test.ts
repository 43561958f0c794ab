import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { broadcast, forgetListeners } from '@/app/events'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { ask } from '@/components/layout/popup'
import { useLoginService } from '@/components/login/LoginService'
import { offersFor } from '@/components/payment/offers/offersFor'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import { useTeamService } from '@/components/team/TeamService'
import { installPhone } from '../../../local/phone'
import { refusedNames } from '../../../local/service/data/names'
import { startGameServer } from '../../../tests/gameServer'
import { payByCard } from '../../../tests/payByCard'
import { useRegistrationFormService } from './RegistrationFormService'
import { useRegistrationService } from './RegistrationService'

vi.mock('@/components/layout/popup')

let server: ReturnType<typeof startGameServer>

beforeEach(async () => {
  server = startGameServer('picking')
  await vi.waitUntil(() => useSettingsService().started)
  await useGameService().load()
})

test('the account check signs a member in, but not with a wrong password', async () => {
  const { check } = useRegistrationService()
  const login = useLoginService()
  expect(await check({ email: 'nobody@example.com', password: 'secret12' })).toBeUndefined()
  await expect(check({ email: 'rowan@example.com', password: 'birdie19' })).rejects.toThrow('password')
  expect(login.isLoggedIn()).toBe(false)

  const member = await check({ email: 'rowan@example.com', password: 'birdie18' })
  expect(member!.id).toBe(5001)
  expect(login.getMember()!.teams).toHaveLength(1)
  expect(JSON.stringify([member, localStorage])).not.toMatch(/birdie18|Pebbles/)
})

/** Signs up a visitor with a complete form. `code` selects the package: "B" is free, "C" is paid. */
function signUp({
  email = 'mary@example.com',
  code = 'B',
  teamname = 'Birdie Bunch',
  store,
}: Partial<Record<string, string>> = {}) {
  const form = useRegistrationFormService().getDetails()
  const golfers = [...server.world.golfers.values()].slice(-6)
  Object.assign(form, {
    fullname: 'Mary Smith',
    firstname: 'Mary',
    lastname: 'Smith',
    email,
    password: 'secret12',
    passhintquestion: 'Pet?',
    passhintanswer: 'Rex',
    optin: true,
    teamname,
    roster: golfers.map(({ id, name }, place) => ({ id: `B${place + 1}`, player: { id, name } })),
  })
  const { packages } = offersFor('team', useGameService().getDetails().registration!)
  const choice = { package: packages.find((offer) => offer.code === code)! }
  return useRegistrationService().register(form, { choice: () => choice, store })
}

test('a sign-up opens the account and the team, and saves its golfers', async () => {
  const { done, sale } = await signUp()
  const team = useLoginService().getSelectedTeam()!
  expect({ done, team: sale!.teamid, name: team.name }).toEqual({
    done: true,
    team: String(team.id),
    name: 'Birdie Bunch',
  })
  const [account, lineup] = server.sent
    .filter(({ path }) => /confirm|finished/.test(path))
    .map(({ fields }) => fields)
  expect(account).toMatchObject({ email: 'mary@example.com', optin: 'Y', optin_save: '1', numTrades: '' })
  expect(lineup).toMatchObject({
    type: 'register',
    saleid: String(sale!.id),
    transaction: account!.transaction,
  })
  expect(useRegistrationService().getErrors()).toEqual([])
})

test('a team is signed up even if its golfers can’t be saved, and the member sees why', async () => {
  server.replies['finished.cgi'] = { error: 'A golfer is locked.' }
  expect(await signUp()).toMatchObject({ done: true })
  expect(useRegistrationService().getErrors()).toEqual(['A golfer is locked.'])
})

test.each([
  ['again', []],
  ['later', ['Roster not saved.']],
])('if the golfers of a new team can’t be sent, the member can try again: %s', async (answer, errors) => {
  server.trouble.with = (path) => (path.endsWith('finished.cgi') ? 'dropped' : undefined)
  vi.mocked(ask).mockImplementationOnce(async () => {
    server.trouble.with = undefined
    return answer
  })
  expect(await signUp()).toMatchObject({ done: true })
  expect(useRegistrationService().getErrors()).toEqual(errors)
  const { team } = await useTeamService().getRoster()
  expect(team.roster.every(({ player }) => player)).toBe(answer === 'again')
})

/** From now on, orders can be paid by card. Call the returned function to stop this. */
async function acceptCards() {
  await usePaymentService().init()
  return payByCard()
}

test('a visitor who corrects their e-mail address after a lost reply doesn’t order a second team', async () => {
  const stop = await acceptCards()
  server.trouble.with = (path) => (path.includes('confirm') ? 'lost' : undefined)
  await signUp({ code: 'C', store: 'Web' })
  server.trouble.with = undefined
  const again = { code: 'C', store: 'Web', email: 'mary.smith@example.com' }
  expect(await signUp(again)).toMatchObject({ done: false })
  expect(server.world.sales).toHaveLength(1)
  // The visitor was told that their first order was recorded. If they order again, they want a second team.
  expect(await signUp(again)).toMatchObject({ done: true })
  stop()
})

test('a visitor who corrects their e-mail address pays once, even if the first order arrives late', async () => {
  const stop = await acceptCards()
  server.trouble.with = (path) => (path.includes('confirm') ? 'dropped' : undefined)
  await signUp({ code: 'C', store: 'Web' })
  server.trouble.with = undefined
  const late = server.sent.find(({ path }) => path.includes('confirm'))!
  const again = { code: 'C', store: 'Web', email: 'mary.smith@example.com' }
  expect(await signUp(again)).toMatchObject({ done: false })
  await fetch(`https://game${late.path}`, {
    method: 'POST',
    body: new URLSearchParams(late.fields).toString(),
  })
  expect(await signUp(again)).toMatchObject({ done: false })
  expect(server.world.sales).toHaveLength(1)
  stop()
})

test('a lost order with another e-mail address doesn’t prevent the next new teams', async () => {
  const stop = await acceptCards()
  server.trouble.with = (path) => (path.includes('confirm') ? 'dropped' : undefined)
  await signUp({ code: 'C', store: 'Web' })
  server.trouble.with = undefined
  // After three minutes, the request that was lost can't reach the game any more.
  vi.useFakeTimers({ now: Date.now() + 200_000, toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  await useRegistrationService().check({ email: 'rowan@example.com', password: 'birdie18' })
  for (const teamname of ['Birdie Bunch', 'Bunker Busters'])
    await signUp({ code: 'C', store: 'Web', email: 'rowan@example.com', teamname })
  expect(useLoginService().getMember()!.teams).toHaveLength(3)
  stop()
})

/** Restarts the app. Nobody is signed in. */
async function restart() {
  broadcast('app:paused')
  forgetListeners()
  setActivePinia(createPinia())
  await vi.waitUntil(() => useSettingsService().started)
  await useGameService().load()
  await usePaymentService().init()
}

/** Signs in, and waits until the app has checked unfinished orders. */
async function signIn(email: string, password: string) {
  await useRegistrationService().check({ email, password })
  await usePaymentService().consume()
}

test.each([
  ['chooses another package', 'google', async () => {}],
  ['opens the app again and signs in', undefined, restart],
  [
    'signs in after somebody else has signed up',
    undefined,
    async () => {
      await signIn('rowan@example.com', 'birdie18')
      const another = { code: 'C', store: 'Web', email: 'rowan@example.com' }
      expect([(await signUp(another)).done, (await signUp(another)).done]).toEqual([false, true])
      useLoginService().logout()
    },
  ],
] as const)(
  'a visitor whose paid team was refused in a lost reply pays once, and %s',
  async (_, kind, meanwhile) => {
    if (kind) installPhone(kind)
    await restart()
    const stop = await acceptCards()
    const store = kind ? 'Google' : 'Web'
    server.trouble.with = (path) => (path.includes('confirm') ? 'lost' : undefined)
    await signUp({ code: 'C', store, teamname: refusedNames[0] })
    server.trouble.with = undefined
    await meanwhile()
    if (!kind) await signIn('mary@example.com', 'secret12')
    const before = server.world.sales.length
    await signUp({ code: 'S', store, teamname: refusedNames[0] })
    expect(await signUp({ code: 'S', store })).toMatchObject({ done: true })
    expect(server.world.sales).toHaveLength(before)
    expect(useLoginService().getMember()!.teams).toMatchObject([{ name: 'Birdie Bunch', code: 'C' }])
    stop()
  },
)

test('a package from a phone’s store can be used only where it may be sold', async () => {
  const { canPurchase } = useRegistrationService()
  await expect(canPurchase('R100070', { state: 'AZ' })).rejects.toThrow('Cannot purchase: Complete')
  await expect(canPurchase('R100070', { state: 'TX' })).resolves.toBeUndefined()
  await expect(canPurchase('R1')).rejects.toThrow('Product not found.')
})
