/*
 * Follows one team through the guard: it belongs to the member, is taken away while open, and
 * comes back while the connection is down. The test changes the simulated server directly, so the
 * app learns of a change only through a reload or through the guard's own renewal.
 */
import { expect, it, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { listen } from '@/app/events'
import { playAs } from '../../../tests/playAs'
import { passSeconds } from '../../../tests/passSeconds'
import { guardTeams } from './guardTeams'
import { useLoginService } from './LoginService'

it('opens only teams that belong to the member now', async () => {
  const { world, trouble } = await playAs('three', '1509')
  const notices = vi.fn()
  listen('flash:message', notices)
  const component = { render: () => null }
  const routes = ['/member/upgrade/:teamId', '/:rest(.*)*'].map((path) => ({ path, component }))
  const router = createRouter({ history: createMemoryHistory(), routes })
  guardTeams(router)
  const open = async (team: string) => {
    await router.push(`/member/upgrade/${team}`)
    // The last notice stays the last until another comes, so the final step compares the path
    // alone.
    return [router.currentRoute.value.path, notices.mock.lastCall?.[0][0].text]
  }
  expect(await open('1540')).toEqual(['/member/upgrade/1540', undefined])
  world.teams.get('1540')!.member = null
  await useLoginService().reload()
  // The guard's watcher doesn't wait for its redirect, so the path changes a little after the
  // reload.
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe('/member/teams'))
  expect(await open('1540')).toEqual(['/member/teams', 'Team no longer available.'])

  // The member signs up a team on another device.
  world.teams.get('1540')!.member = 5002
  passSeconds()
  trouble.with = () => 'dropped'
  expect(await open('1540')).toEqual(['/member/teams', 'Cannot access. Check network connection.'])
  trouble.with = undefined
  expect((await open('1540'))[0]).toBe('/member/upgrade/1540')
})
