import { expect, it, vi } from 'vitest'
import { defineComponent, h } from 'vue'
import { listen } from '@/app/events'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { ask } from '@/components/layout/popup'
import { useLoginService } from '@/components/login/LoginService'
import { cardQuestion } from '@/components/payment/cards/askForCard'
import { useOrderBook } from '@/components/payment/orders/OrderBook'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import { RegistrationCtrl } from '@/components/reg/RegistrationCtrl'
import { useRegistrationFormService } from '@/components/reg/RegistrationFormService'
import { installPhone } from '../../../../local/phone'
import { openPage, textOf } from '../../../../tests/openScreen'
import { passSeconds } from '../../../../tests/passSeconds'
import { card } from '../../../../tests/payByCard'
import { playAs } from '../../../../tests/playAs'
import PackagePage from './index.vue'

vi.mock('@/components/layout/popup')

const Page = defineComponent(() => {
  RegistrationCtrl()
  return () => h(PackagePage)
})

/**
 * Opens the last step of a sign-up. The member has named their new team. The game also sells high stakes packages, which
 * cost Fantasy Bucks.
 */
async function open(user: string) {
  const game = await playAs(user, '', 'trading')
  await vi.waitUntil(() => useSettingsService().started)
  game.world.switches.highStakes = true
  await useGameService().load()
  await usePaymentService()
    .init()
    .catch(() => {})
  useRegistrationFormService().getDetails().teamname = 'Bunker Busters'
  const page = await openPage('/member/reg/package', Page)
  return { ...game, ...page }
}

it('charges a card exactly what the screen shows, for the team that the member has named', async () => {
  const { read, rows, find, tap, router, world } = await open('rich')
  expect(find('Done')!.disabled).toBe(true)
  await tap('Complete for $19.95')
  expect(rows('[aria-checked=true] b')).toEqual(['Complete for $19.95'])
  await tap('Benchsafe')
  expect(read()).toContain('Total: $29.95 Purchase')
  await tap('Purchase')
  await vi.waitUntil(() => cardQuestion.value)
  expect(cardQuestion.value).toMatchObject({
    button: 'Register Team',
    question: 'Are you sure you want to register this team with your credit card?\n\nTotal: $29.95',
  })
  cardQuestion.value!.answer(card)
  const team = () => useLoginService().getMember()!.teams![1]
  await vi.waitUntil(() =>
    router.currentRoute.value.path.startsWith(`/member/team/${team()?.id}/roster/confirm/`),
  )
  expect(world.sales.at(-1)).toMatchObject({ total: '29.95', teamid: team()!.id })
  expect(team()).toMatchObject({ name: 'Bunker Busters', code: 'C', protected: true })
  // The next new team starts without a choice.
  expect([find('Done')!.disabled, useRegistrationFormService().getDetails().teamname]).toEqual([
    true,
    undefined,
  ])
})

const highStakes = 'Rada Duzedi for 5,000 Fantasy Bucks'
const paid = ['Starter for $9.95', 'Complete for $19.95']
const pass = 'Annual Season Pass for $49.95'

it.each([
  ['has 6,500 Fantasy Bucks', 'rich', ['Basic', highStakes, ...paid, pass]],
  [
    'has 3,100 Fantasy Bucks',
    'poor',
    ['Basic', `${highStakes} (Not enough Fantasy Bucks - 3,100)`, ...paid, pass],
  ],
  [
    'has a Basic team, and no Fantasy Bucks',
    'three',
    ['Basic (Only 1 team allowed)', `${highStakes} (Not enough Fantasy Bucks)`, ...paid, pass],
  ],
  ['lives in a state without high stakes', 'restricted', ['Basic', ...paid, pass]],
  ['lives in a state without sales', 'blocked', ['Basic (Only 1 team allowed)']],
  [
    'has an unused season pass',
    'pass',
    ['Use my "Season Pass" subscription', `${highStakes} (Not enough Fantasy Bucks)`, ...paid],
  ],
])('offers the right packages to a member who %s', async (_, user, packages) => {
  const { root } = await open(user)
  const rows = [...root.querySelectorAll<HTMLButtonElement>('[role=radio]')]
  const names = rows.map((row) => {
    const [name, about] = ['b', '.offer-about'].map((part) => textOf(row.querySelector(part)!))
    return row.disabled ? `${name} ${about}` : name
  })
  expect(names).toEqual(packages)
})

it('where the phone’s store sells nothing, a tap signs up a free team after a question', async () => {
  installPhone('google', { store: { sells: false } })
  const { root, tap, router, world } = await open('rich')
  expect(root.querySelectorAll('.pay-bar')).toHaveLength(0)
  vi.mocked(ask).mockResolvedValueOnce('cancel').mockResolvedValueOnce('ok')
  for (const teams of [1, 2]) {
    await tap('Basic')
    await vi.waitFor(() => expect(useLoginService().getMember()!.teams).toHaveLength(teams))
    await vi.waitUntil(() => !useOrderBook().busy)
  }
  expect(vi.mocked(ask).mock.lastCall![0].text).toBe('Are you sure you want to sign up a FREE team?')
  expect(router.currentRoute.value.path).toMatch(/^\/member\/team\/\d+\/roster\/confirm\//)
  expect(world.sales.at(-1)!.total).toBe('0.00')
})

it.each([undefined, 'google'] as const)(
  'takes no payment for a new team if the game has ended the sign-in (%s)',
  async (kind) => {
    const phone = kind && installPhone(kind)
    const { root, tap, world, sent } = await open('rich')
    for (const token of world.tokens.values()) token.ended = true
    passSeconds()
    vi.mocked(ask).mockResolvedValue('ok')
    const row = [...root.querySelectorAll('[role=radio] b')].find((one) => textOf(one).startsWith('Starter'))!
    await tap(textOf(row))
    await tap('Purchase')
    await vi.waitUntil(() => !useLoginService().isLoggedIn())
    await vi.waitUntil(() => !useOrderBook().busy)
    expect(vi.mocked(ask).mock.lastCall![0].text).toContain('Your login has expired.')
    expect([cardQuestion.value, phone?.state.store.sold ?? []]).toEqual([undefined, []])
    expect(sent.filter(({ path }) => path.includes('confirm'))).toEqual([])
  },
)

it('asks for no card if trading has ended since the member picked golfers for the team', async () => {
  const { tap, sent } = await open('rich')
  const form = useRegistrationFormService().getDetails()
  form.roster = [{ id: 'B1', player: { id: 33010, name: 'Marsh, Alden' } }] as typeof form.roster
  await tap('Complete for $19.95')
  Object.assign(useGameService().getDetails(), { trading: undefined, next: undefined })
  const notices = vi.fn()
  listen('flash:message', notices)
  await tap('Purchase')
  await vi.waitFor(() =>
    expect(notices.mock.lastCall![0]).toMatchObject([{ text: 'Lineup selection has ended.' }]),
  )
  expect([cardQuestion.value, sent.filter(({ path }) => path.includes('confirm'))]).toEqual([undefined, []])
})
