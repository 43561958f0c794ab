/*
 * Sends each address through the router twice, first signed out and then signed in, so a row
 * checks both that visitors keep their screen and that members are led to their own.
 */
import { expect, it } from 'vitest'
import { createAppRouter } from '@/app/router'
import { useLoginService } from '@/components/login/LoginService'
import { startGameServer } from '../../tests/gameServer'
import { leadMembersHome } from './leadMembersHome'

it.each([
  ['/auth/reg', '/member/reg/newteam'],
  ['/reg/package', '/member/reg/package'],
  ['/reg/account', '/member/teams'],
  ['/auth/login', '/member/teams'],
  ['/auth/join', '/member/teams'],
  ['/auth/contact/form', '/member/contact/form'],
])('of the visitors’ screen %s, members get %s', async (address, own) => {
  startGameServer()
  const router = createAppRouter(() => async () => ({ render: () => null }))
  leadMembersHome(router)
  await router.push(address)
  expect(router.currentRoute.value.path).toBe(address)
  // Vue Router ignores a push to the current address, so the guard runs again only after a step
  // elsewhere.
  await router.push('/')
  useLoginService().updateMember({ id: 5001 }, true)
  await router.push(address)
  expect(router.currentRoute.value.path).toBe(own)
})
