import { expect, it, onTestFinished, vi } from 'vitest'
import { useSettingsService } from '@/app/settings/SettingsService'
import { usePushNotifyService } from '@/components/notify/PushNotifyService'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import { installPhone, type PhoneKind } from '../../../local/phone'
import { openPage, openScreen } from '../../../tests/openScreen'
import { playAs } from '../../../tests/playAs'
import SettingsPage from './index.vue'
import { NotifySettingsCtrl } from './NotifySettingsCtrl'

vi.mock('@/components/layout/popup')

it.each<[string, PhoneKind | 'browser', boolean, string]>([
  [
    'rich',
    'google',
    true,
    'Richard Hale rich@example.com Prepaid Trades (Tap to add trades) 20 QOR Fantasy Buck$ 6,500',
  ],
  ['rich', 'google', false, 'Richard Hale ID 900456 Prepaid Trades 20 QOR Fantasy Buck$ 6,500'],
  // People who review the app for an app store see no offers, unless that store sells in the app.
  ['reviewer', 'browser', true, 'Remy Vennor reviewer@example.com Prepaid Trades 0'],
  [
    'reviewer',
    'google',
    true,
    'Remy Vennor reviewer@example.com Prepaid Trades (Tap to add trades) 0 QOR Fantasy Buck$ 0',
  ],
])('the settings of %s in %s, online: %s, show "%s"', async (user, kind, isOnline, text) => {
  const phone = kind === 'browser' ? undefined : installPhone(kind)
  const team = { rich: '1519', reviewer: '1530' }[user]!
  await playAs(user, team, 'trading')
  await vi.waitUntil(() => useSettingsService().started)
  await usePaymentService().init()
  phone?.online(isOnline)
  const page = await openPage('/member/settings', SettingsPage)
  await vi.waitFor(() => expect(page.read()).toContain(`Account ${text} My Teams`))
})

it.each([
  ['rowan', '1501', false, 'Y'],
  // League messages are blocked for this member.
  ['barred', '1525', true, 'N'],
])(
  '%s turns notifications off and on, and chooses topics, which the server gets together',
  async (...row) => {
    const [user, team, isDisabled, notify_message] = row
    const phone = installPhone('google')
    await vi.waitUntil(() => useSettingsService().started)
    useSettingsService().set('notification.enabled', true)
    const { sent } = await playAs(user, team)
    const { screen } = await openScreen('/member/settings/notifications', NotifySettingsCtrl)
    await vi.waitUntil(usePushNotifyService().isRegistered)
    await screen.activate(false)
    expect([screen.config.enabled, phone.state.push.registered]).toEqual([false, false])
    await screen.activate(true)
    expect(screen.config).toEqual({ enabled: true, saving: false, isLoggedIn: true, isDisabled })
    sent.length = 0
    vi.useFakeTimers()
    onTestFinished(() => void vi.useRealTimers())
    for (const on of [true, false]) screen.saveChanges('promos', on)
    screen.saveChanges('roster', true)
    await vi.advanceTimersByTimeAsync(6000)
    expect(sent.map(({ fields }) => fields)).toMatchObject([
      { action: 'register', notify_message, notify_promos: 'N', notify_roster: 'Y' },
    ])
  },
)
