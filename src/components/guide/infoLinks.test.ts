/*
 * Holds the links and the way back of the reading pages against the real route table, so that
 * renaming a route can't leave a dead link behind.
 */
import { expect, it } from 'vitest'
import { table } from '@/app/routes'
import { infoLinks, wayBack } from './infoLinks'

const addresses = table.map(([, address]) => address)
/**
 * Reading pages are recognised by the folder of their template. A page in another folder is not
 * checked here.
 */
const reads = table.filter(([, , template]) => /^(game|general)\//.test(template))

it.each(reads)('%s links only to existing pages, and has a way back', (state, address) => {
  const isLoggedIn = state.startsWith('member.')
  for (const link of Object.values(infoLinks(state, isLoggedIn))) expect(addresses).toContain(link)
  expect(addresses).toContain(wayBack({ state, address }))
})

// `member.team.autosub` is no sign-up, so its prizes are under `/member/game` but its contact page
// is directly under `/member`.
it.each([
  ['reg.rules', false, '/reg/prizes', '/reg/contact', '/reg/newteam/privacy'],
  ['member.reg.rules', true, '/member/reg/prizes', '/member/reg/contact', '/member/reg/privacy'],
  ['member.team.autosub', true, '/member/game/prizes', '/member/contact', '/member/privacy'],
  ['auth.about', false, '/reg/prizes', '/auth/contact', '/auth/reg/privacy'],
])('links on %s stay in the same part of the app', (state, isLoggedIn, prizes, contact, privacy) => {
  expect(infoLinks(state, isLoggedIn)).toMatchObject({ prizes, contact, privacy })
})
