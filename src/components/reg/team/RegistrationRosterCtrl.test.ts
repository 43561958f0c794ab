/*
 * Opens the lineup step with five of its six places filled and follows it until the roster is
 * complete. The picks go straight into the sign-up form that the screen reads, so the total and
 * the button "Next" must follow changes made outside the screen.
 */
import { expect, it, vi } from 'vitest'
import { usePlayerService } from '@/components/player/PlayerService'
import { blankRoster } from '@/components/team/lineupRecord'
import { RegistrationCtrl } from '@/components/reg/RegistrationCtrl'
import { useRegistrationFormService } from '@/components/reg/RegistrationFormService'
import { openPage } from '../../../../tests/openScreen'
import { playAs } from '../../../../tests/playAs'
import SetLineup from './roster.vue'

vi.mock('@/components/layout/popup')

it('a new team needs six golfers, and a tap on an empty place opens the list for it', async () => {
  await playAs('noteam', '', 'picking')
  const { getDetails, setPlayer } = useRegistrationFormService()
  getDetails().teamname = 'Bunker Busters'
  getDetails().roster = blankRoster()
  const golfers = (await usePlayerService().findAll(2)).slice(-6)
  // Takes golfers from the end of the array and leaves one in it, for B6.
  for (const place of ['B1', 'B2', 'B3', 'B4', 'B5']) setPlayer(place, golfers.pop()!)
  const page = await openPage('/member/reg/newteam', SetLineup, {}, RegistrationCtrl)
  await vi.waitUntil(() => page.find('Choose a golfer'))
  expect(page.rows('.lineup-bar')).toEqual(['Cancel Total: $37.0 Next'])
  expect(page.find('Next')!.disabled).toBe(true)
  await page.tap('Choose a golfer')
  const { currentRoute } = page.router
  await vi.waitFor(() => expect(currentRoute.value.path).toBe('/member/reg/newteam/players/B6'))
  // This golfer adds 7.5, which raises the total from 37.0 to 44.5.
  setPlayer('B6', golfers.pop()!)
  await vi.waitFor(() => expect(page.find('Next')!.disabled).toBe(false))
  expect(page.rows('.lineup-bar')).toEqual(['Cancel Total: $44.5 Next'])
})
