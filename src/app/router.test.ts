/*
 * Sends real addresses through the app's router and compares the state and parameters of the route
 * that results, so the route table, the empty-segment pattern and the redirects are tested
 * together. The last test checks that replacing an address leaves the browser history as long as
 * it was. The screens are stubs that render nothing.
 */
import { describe, expect, it, vi } from 'vitest'
import { createAppRouter, replaceAddress } from './router'

describe('addresses', () => {
  // Several rows put a fixed word where a sibling address has a parameter: "league" must not be
  // read as a week, nor "new" as a message id.
  it.each([
    ['/member/team/17/standings/league', 'member.team.standings-league', {}],
    ['/member/team/17/standings/12', 'member.team.standings-week', { week: '12' }],
    ['/member/team/17/messages/new', 'member.team.message-new', {}],
    ['/member/team/17/messages/4211', 'member.team.message-reply', { messageId: '4211' }],
    ['/member/team/17/boxscore/12/345', 'member.team.boxscore-week-team', { week: '12', rteamId: '345' }],
    ['/member/team/17/boxscore/confirm/9', 'member.team.boxscore-confirmation', { confirmation: '9' }],
    ['/member/upgrade/rules', 'member.upgrade-rules', {}],
    ['/member/upgrade/17', 'member.team-upgrade', { teamId: '17' }],
    ['/member/purchase/confirm/9', 'member.purchase-confirmation', { confirmation: '9' }],
    ['/member/team//roster', 'member.team.roster', { teamId: '' }],
    ['/member/news/game/a%20b', 'member.news-game-detail', { newsId: 'a b' }],
    // Unknown addresses open the start screen. So does the address of a frame alone, without a screen in it.
    ['/member/teams/', 'splash', {}],
    ['/Member/teams', 'splash', {}],
    ['/member', 'splash', {}],
    ['/auth', 'splash', {}],
    ['/nowhere/at/all', 'splash', {}],
    ['', 'splash', {}],
  ])('%s opens %s', async (address, state, params) => {
    const router = createAppRouter(() => async () => ({ render: () => null }))
    await router.push(address)
    expect(router.currentRoute.value.meta.state).toBe(state)
    // A partial match: the team id 17, for example, is also among the parameters, though most rows
    // don't list it.
    expect(router.currentRoute.value.params).toMatchObject(params)
    if (state === 'splash') expect(router.currentRoute.value.fullPath).toBe('/')
  })
})

it('replaces the start screen, so that Back doesn’t return to it', async () => {
  const router = createAppRouter(() => async () => ({ render: () => null }))
  await router.push('/')
  // The router counts history entries in `position`. A push would raise it by one and set `back`
  // to "/".
  const { position } = window.history.state
  replaceAddress('/member/teams')
  await vi.waitUntil(() => router.currentRoute.value.path === '/member/teams')
  expect(window.history.state).toMatchObject({ back: null, position })
})
