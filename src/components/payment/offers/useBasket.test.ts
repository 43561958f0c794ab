import { beforeEach, expect, test, vi } from 'vitest'
import { reactive } from 'vue'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { usePaymentService, type Purchase } from '@/components/payment/stores/PaymentService'
import { startGameServer } from '../../../../tests/gameServer'
import { offersFor } from './offersFor'
import { useBasket, type Basket } from './useBasket'

beforeEach(async () => {
  startGameServer('picking')
  await vi.waitUntil(() => useSettingsService().started)
  await useGameService().load()
  await usePaymentService().init()
})

function open(isBlocked = () => false, basic = { teams: 0, limit: 0 }) {
  const basket = reactive<Basket>({ addons: [] })
  const offers = () => offersFor('team', useGameService().getDetails().registration!)
  return useBasket({ basket: () => basket, offers, promoType: 'registration', isBlocked, basic: () => basic })
}

const promo = { code: 'X', pkgid: '100070', price: 9.95, fantasybucks: 0 }

test('the total contains only entries that are still on the screen', () => {
  const basket = open()
  expect(basket.choosePackage('100070')).toBe(true)
  basket.chooseAddon('14')
  basket.chooseTrades(basket.packs[0]!.id)
  expect(basket.totals.price).toBe(54.95)
  // A Starter team starts without Benchsafe, so choosing it has removed the add-on. The member can add it again.
  basket.choosePackage('100069')
  expect(basket.totals.price).toBe(34.95)
  basket.chooseAddon('14')
  expect(basket.totals.price).toBe(44.95)
})

test('a promo code selects its package, and lowers no other price', () => {
  const basket = open()
  expect(basket.takePromo(promo)).toBe(true)
  expect(basket.totals.price).toBe(9.95)
  basket.choosePackage('100069')
  basket.choosePackage('100070')
  expect(basket.totals.price).toBe(9.95)
})

test('a promo code can’t replace a payment that the member has already made in the phone’s store', () => {
  const paid = { id: 'R100070', quantity: 1 } as Purchase
  vi.spyOn(usePaymentService(), 'findPurchase').mockImplementation((sku) =>
    sku === paid.id ? paid : undefined,
  )
  expect(open().takePromo(promo)).toBe(false)
})

test('members can’t choose a paid package where it isn’t allowed, not even with a promo code', () => {
  const basket = open(() => true)
  expect(basket.packages.map(({ offer }) => offer.code)).toEqual(['B'])
  expect([basket.choosePackage('100070'), basket.takePromo(promo)]).toEqual([false, false])
  expect(basket.choice.package).toBeUndefined()
})

test('members can sign up as many Basic teams as the game allows, but no more', () => {
  const choose = (teams: number) => open(undefined, { teams, limit: 2 }).choosePackage('100068')
  expect([choose(1), choose(2)]).toEqual([true, false])
})
