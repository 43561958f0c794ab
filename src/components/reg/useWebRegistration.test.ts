/*
 * Runs one trip through the web sign-up on a simulated Google phone, from the tap on the notice to
 * the roster of the new team.
 */
import { expect, it, vi } from 'vitest'
import { useSettingsService } from '@/app/settings/SettingsService'
import SignUpNotice from '@/components/member/SignUpNotice.vue'
import { installPhone } from '../../../local/phone'
import { openPage } from '../../../tests/openScreen'
import { playAs } from '../../../tests/playAs'

vi.mock('@/components/layout/popup', () => ({ ask: vi.fn(), tell: vi.fn() }))

it('opens the new team when a member comes back from signing it up on the web site', async () => {
  const phone = installPhone('google')
  const { world, record } = await playAs('rowan', '1501')
  await vi.waitUntil(() => useSettingsService().started)
  const { tap, router } = await openPage('/member/teams', SignUpNotice)
  await tap(location.hostname)
  const { windows } = phone.shown
  await vi.waitUntil(() => windows[0])
  windows[0]!.load()
  await vi.waitUntil(() => windows[1])
  // Stands in for the sign-up on the web site: team 1628 gets the member of team 1501. This has to
  // happen before the window closes, since the app looks for a new team as soon as the member is
  // back.
  world.teams.get('1628')!.member = world.teams.get('1501')!.member
  windows[1]!.close()
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe('/member/team/1628/roster'))
  expect(record().id).toBe('1628')
})
