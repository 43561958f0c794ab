/*
 * Drives the notification settings on a simulated phone, once for members who may switch freely
 * and once for a member who refuses the permission. Both tests turn notifications off before
 * turning them on, so that the phone has to register anew. The outcome is read from the
 * controller, the phone's state and the requests that the server got.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useLoginService } from '@/components/login/LoginService'
import { channelChoices } from '@/components/notify/push/channelChoices'
import { usePushNotifyService } from '@/components/notify/PushNotifyService'
import { installPhone } from '../../../local/phone'
import { openPage, openScreen } from '../../../tests/openScreen'
import { playAs } from '../../../tests/playAs'
import SettingsPage from './index.vue'
import { NotifySettingsCtrl } from './NotifySettingsCtrl'

vi.mock('@/components/layout/popup')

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
    const { sent, world } = await playAs(user, team)
    const { screen } = await openScreen('/member/settings/notifications', NotifySettingsCtrl)
    await vi.waitUntil(usePushNotifyService().isRegistered)
    await screen.activate(false)
    expect([screen.config.enabled, phone.state.push.registered]).toEqual([false, false])
    await screen.activate(true)
    expect(screen.config).toEqual({ enabled: true, saving: false, isLoggedIn: true, isDisabled })
    // Drops the requests made by switching, so that the list below holds only what the topics
    // cause.
    sent.length = 0
    // Faked only now, because the steps before wait for the phone in real time.
    vi.useFakeTimers()
    onTestFinished(() => void vi.useRealTimers())
    // Three changes in a row, each of which starts the wait again. `promos` ends as off, so the
    // one request says 'N' for it and never 'Y'.
    for (const on of [true, false]) screen.saveChanges('promos', on)
    screen.saveChanges('roster', true)
    // Longer than the 5000 ms that the controller waits after the last change.
    await vi.advanceTimersByTimeAsync(6000)
    expect(sent.map(({ fields }) => fields)).toMatchObject([
      { action: 'register', notify_message, notify_promos: 'N', notify_roster: 'Y' },
    ])
    // Customer service lifts the block.
    for (const member of world.members.values()) member.league = 'Y'
    await useLoginService().reload()
    expect(channelChoices().message).toBe(true)
    // The latest registration counts. For the barred member the one above said 'N', so 'Y' can
    // only come from a new one, sent without another tap on this screen.
    const told = () => sent.findLast(({ fields }) => fields.action === 'register')!.fields.notify_message
    await vi.waitFor(() => expect(told()).toBe('Y'))
  },
)

it('explains how to allow notifications to a member who has refused them, and shows them as off', async () => {
  const phone = installPhone('google')
  await vi.waitUntil(() => useSettingsService().started)
  useSettingsService().set('notification.enabled', true)
  await playAs('rowan', '1501')
  const { screen } = await openScreen('/member/settings/notifications', NotifySettingsCtrl)
  await vi.waitUntil(usePushNotifyService().isRegistered)
  await screen.activate(false)
  phone.state.push.permission = 'denied'
  await screen.activate(true)
  // The switch stays on while the explanation is shown, because the member's wish is kept until
  // `giveUp`. The settings page already says Off, since it also asks whether the phone is
  // registered.
  expect([screen.isRefused.value, screen.config.enabled]).toEqual([true, true])
  const { labels } = await openPage('/member/settings', SettingsPage)
  expect(labels('.card')[0]).toBe('Off')
  await screen.giveUp()
  expect([screen.isRefused.value, screen.config.enabled]).toEqual([false, false])
})
