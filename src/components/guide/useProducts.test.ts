/*
 * Opens three pages that mention products and checks that their texts show prices in the currency
 * of the phone's store, once with decimals and once without.
 */
import { expect, it, vi } from 'vitest'
import { useSettingsService } from '@/app/settings/SettingsService'
import BenchsafePage from '@/components/game/autosub.vue'
import RulesPage from '@/components/game/rules.vue'
import SeasonPassPage from '@/components/game/seasonpass.vue'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import { installPhone } from '../../../local/phone'
import { openPage } from '../../../tests/openScreen'
import { playAs } from '../../../tests/playAs'

// Vitest moves this call above the imports, so the pages already load with the mocked popup.
vi.mock('@/components/layout/popup')

it.each([
  ['dollars', 'USD', '$49.99', '$9.99', '$19.99', '$24.99'],
  ['yen', 'JPY', '¥7,499', '¥1,499', '¥2,998', '¥3,748'],
])(
  'the pages about products name the price of the phone’s store in %s',
  async (_, currency, pass, benchsafe, complete, trades) => {
    installPhone('iphone', { store: { currency } } as never)
    await playAs('rich', '1519', 'trading')
    await vi.waitUntil(() => useSettingsService().started)
    // `useProducts` reads the products while a page is set up, so they are loaded before the pages
    // open.
    await usePaymentService().init()
    const pages = [
      await openPage('/member/game/seasonpass', SeasonPassPage),
      await openPage('/member/game/autosub', BenchsafePage),
      await openPage('/member/game/rules', RulesPage),
    ]
    // The pages stand in the order of the array above: season pass, Benchsafe, rules.
    expect(pages[0]!.read()).toContain(`The ${pass} Annual Season Pass includes`)
    expect(pages[1]!.read()).toContain(`Just ${benchsafe} ,`)
    expect(pages[2]!.read()).toContain(`Complete (${complete})`)
    expect(pages[2]!.read()).toContain(`10 for ${trades}`)
  },
)
