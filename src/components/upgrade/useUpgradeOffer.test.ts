/*
 * Follows an upgrade from the phone's store to a team, and checks which offer a team sees when
 * nothing has been bought. The tests begin with `open`, which installs the phone, signs a member
 * in, lets the store report its purchases and then opens the team's roster. They then answer the
 * offer and look at the notices, the teams' codes and the purchases still pending. `trouble`
 * disturbs requests to the game and `phone.fail` disturbs calls to the phone, so both ends of a
 * purchase can break separately.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import { listen } from '@/app/events'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useLoginService } from '@/components/login/LoginService'
import { useCheckoutService } from '@/components/payment/checkout/CheckoutService'
import { offersFor } from '@/components/payment/offers/offersFor'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import { RosterCtrl } from '@/components/team/RosterCtrl'
import { TeamCtrl } from '@/components/team/TeamCtrl'
import { installPhone } from '../../../local/phone'
import { openScreen, textOf } from '../../../tests/openScreen'
import { playAs } from '../../../tests/playAs'
import { unrecordedPurchase } from '../../../tests/unrecordedPurchase'
import OfferCard from './OfferCard.vue'

vi.mock('@/components/layout/popup', () => ({ ask: vi.fn(), tell: vi.fn() }))

afterEach(() => usePaymentService().getStore()?.rest())

/** Opens a team's lineup on a phone. `product` was bought in its store, but no team has it yet. */
async function open(user: string, teamId: string, product?: string) {
  // Without a `product` the store starts empty, and a test can push a purchase into
  // `phone.state.store.sold` later.
  const phone = installPhone('google', { store: { sold: product ? [unrecordedPurchase(product)] : [] } })
  const { trouble } = await playAs(user, '', 'trading')
  await vi.waitUntil(() => useSettingsService().started)
  await usePaymentService().init()
  // Wait until the store has reported the purchase. No team is selected yet, so the app can't tell which one it is for.
  await new Promise((done) => setTimeout(done))
  await usePaymentService().getStore()!.rest()
  useLoginService().setTeam(teamId)
  const { screen, router, isShown } = await openScreen(
    `/member/team/${teamId}/roster`,
    RosterCtrl,
    { teamId },
    TeamCtrl,
  )
  // Tests that expect no offer rely on this wait. Before the screen is ready, an undefined offer
  // would prove nothing.
  await vi.waitUntil(() => screen.status.value === 'ready')
  /** Returns the text of the window with the offer. */
  function read(): string {
    // Each call mounts a new card with the offer of that moment. The card doesn't follow later
    // changes, so call `read` again after one.
    const window = document.createElement('div')
    createApp(OfferCard, { open: true, offer: screen.offer.value }).mount(window)
    return textOf(window)
  }
  return { ...screen, read, router, isShown, trouble, phone }
}

/** Returns all notices from now on. */
function hear(): unknown[] {
  // The list fills up while the test runs. Notices from before the call are missing, so call
  // `hear` before the step that causes them.
  const notices: unknown[] = []
  listen('flash:message', (told) => void notices.push(...told.map((one) => (one as { text: unknown }).text)))
  return notices
}
/**
 * The number must start with 0 and have at least one more digit.
 */
const confirmation = expect.stringMatching(/^Team upgraded. Confirmation #0\d+$/)

// `offerPurchase` chooses Benchsafe for purchase ids that start with A and an upgrade package for
// others, which is why the two products lead to different texts. The last column holds the fields
// that must change on the team.
it.each([
  [
    'Live Stats',
    ['basic', '1602', 'r100127'],
    'Confirm Your Upgrade Did you want to apply your Live Stats Upgrade to this team? ' +
      'Apply now and receive two Full-Team Trade Certificates… a $36 value! No Thanks Apply Now',
    { code: 'C' },
  ],
  [
    'Benchsafe',
    ['premium', '1543', 'a0014'],
    'Benchsafe Did you want to apply your Benchsafe ℠ to this lineup? ' +
      'Apply now and receive 5 free trades ! No Thanks Apply Now',
    { protected: true },
  ],
] as const)(
  'only this team gets %s that was paid for earlier',
  async (_, [user, id, product], text, news) => {
    const { read, offer, answerOffer } = await open(user, id, product)
    const notices = hear()
    // A function, because the teams are read before and after the answer. It copies plain values
    // out of the teams, so the earlier list keeps its contents when a team is changed in place.
    const teams = () =>
      useLoginService()
        .getMember()!
        .teams!.map(({ id, code, protected: safe }) => [id, code, safe])
    const others = teams().filter(([team]) => team !== id)
    expect(read()).toBe(text)
    answerOffer(true)
    // The offer closes at once, while the purchase is still being recorded. A second answer would
    // find no offer and do nothing.
    expect(offer.value).toBeUndefined()
    await vi.waitFor(() => expect(notices).toContainEqual(confirmation))
    expect(useLoginService().getTeam(id)).toMatchObject(news)
    expect(teams().filter(([team]) => team !== id)).toEqual(others)
  },
)

it('a team with Live Stats isn’t asked to use an upgrade that the member has bought', async () => {
  const { offer } = await open('premium', '1543', 'r100127')
  // The one pending purchase shows that the store did report it, so the missing offer is due to
  // the team and not to a missing purchase.
  expect([usePaymentService().getPending().length, offer.value]).toEqual([1, undefined])
})

it('an upgrade is confirmed even if the phone’s store can’t be told about it now', async () => {
  const { answerOffer, phone } = await open('basic', '1602', 'r100127')
  const notices = hear()
  phone.fail('billing.finish')
  answerOffer(true)
  // Compares the whole list, so a failure notice next to the confirmation would fail the test.
  await vi.waitFor(() => expect(notices).toEqual([confirmation]))
  phone.mend('billing.finish')
  // This check catches up on the call that failed: the store's record ends as finished without
  // another answer from the member.
  await usePaymentService().check()
  expect(phone.state.store.sold).toMatchObject([{ state: 'finished' }])
})

it('the team that the member has chosen gets the upgrade later if the game can’t be reached now', async () => {
  const { answerOffer, trouble } = await open('basic', '1602', 'r100127')
  const notices = hear()
  // The function sees the path of each request. Only those that end in "confirm" are dropped;
  // `undefined` lets the others through.
  trouble.with = (path) => (path.endsWith('confirm') ? 'dropped' : undefined)
  answerOffer(true)
  await vi.waitFor(() => expect(notices).toEqual(['Upgrade failed. Please try again later.']))
  trouble.with = undefined
  // Nobody answers again here. The upgrade reaches team 1602 because the first answer had already
  // settled the team.
  await usePaymentService().check(true)
  expect(useLoginService().getTeam('1602')!.code).toBe('C')
})

it('no team gets an upgrade after the member has answered "No Thanks"', async () => {
  const { answerOffer } = await open('basic', '1602', 'r100127')
  answerOffer(false)
  // The other teams can't use an upgrade any more.
  for (const id of ['1511', '1541', '1571']) useLoginService().getTeam(id)!.code = 'C'
  // Team 1602 is now the only one left that could use the upgrade, and still the check must not
  // hand it over.
  await usePaymentService().check(true)
  // Declining only closes the offer. The team keeps its code S and the purchase remains pending.
  expect([useLoginService().getTeam('1602')!.code, usePaymentService().getPending().length]).toEqual(['S', 1])
})

it('asks about a purchase that arrives while another screen is open as soon as the member is back', async () => {
  const { offer, phone, isShown } = await open('basic', '1602')
  isShown.value = false
  // Puts the purchase straight into the phone's store, as if it had arrived after the roster was
  // opened.
  phone.state.store.sold.push(unrecordedPurchase('r100127'))
  await usePaymentService().check(true)
  expect(offer.value).toBeUndefined()
  isShown.value = true
  await vi.waitUntil(() => offer.value)
})

it('an upgrade that was bought for another team is offered only to that team', async () => {
  const { offer, doRefresh, trouble } = await open('basic', '1602')
  const login = useLoginService()
  // With the confirmation dropped, the purchase for team 1541 stays pending while the roster of
  // team 1602 is open.
  trouble.with = (path) => (path.endsWith('confirm') ? 'dropped' : undefined)
  const [upgrade] = offersFor('upgrade', { packages: [{ id: '100127', code: 'C', price: 20 }] }).packages
  await useCheckoutService().pay({
    kind: 'upgrade',
    team: login.getTeam('1541'),
    choice: () => ({ package: upgrade }),
    store: 'Google',
  })
  // Makes sure that there is a purchase to offer and that it belongs to 1541. Without this, the
  // missing offer below could have another cause.
  expect(usePaymentService().getPending()).toMatchObject([{ id: 'R100127', team: '1541' }])
  // The refresh and the timer after it give the screen its chance to make the offer before the
  // test looks.
  await doRefresh()
  await new Promise((done) => setTimeout(done))
  expect(offer.value).toBeUndefined()
})

/**
 * One certificate counts $18: two make $36 and four make $72.
 */
const certificates = (count: string, value: number) =>
  `Upgrade your team to Live Stats and receive ${count} Full-Team Trade Certificates… a $${value} value!`

it.each([
  ['a Basic team', 'basic', '1541', false, certificates('two', 36)],
  ['a Basic team of a member with a season pass', 'basic', '1541', true, certificates('FOUR', 72)],
  ['a Starter team of a member with a season pass', 'pass', '1515', true, certificates('FOUR', 72)],
  ['a Complete team', 'premium', '1513', false, 'and receive 5 free trades ! Not Now Upgrade'],
  ['a Complete team with Benchsafe', 'three', '1509', false, certificates('two', 36)],
])('%s is offered what it lacks', async (_, user, id, seasonpass, text) => {
  const { read, promptForUpgrade, answerOffer, router } = await open(user, id)
  // `promptForUpgrade` reads the season pass when it is called, so the pass must be set before it.
  useLoginService().getMember()!.seasonpass = seasonpass
  promptForUpgrade()
  expect(read()).toContain(text)
  answerOffer(true)
  // Without a purchase, "yes" records nothing and leads to the page where the upgrade can be
  // bought.
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe(`/member/upgrade/${id}`))
})
