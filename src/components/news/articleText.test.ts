/*
 * Checks which links `articleLink` turns into screens of the app and which it returns unchanged.
 */
import { expect, test } from 'vitest'
import { articleLink } from './articleText'

const path = '/golf/razevivez'
const site = `https://www.qorvanta.example${path}`

// `/player/news/` has no number after `/player/`, so it stays a web link, while `/player/33010`
// opens the golfer's news.
test.each([
  [site, '#/member/reg/newteam'],
  [`${site}/`, '#/member/reg/newteam'],
  [`${path}/register?from=news`, '#/member/reg/newteam'],
  [`${site}/player/33010`, '#/member/players/player/33010/news'],
  [`${path}/player/33010/news/`, '#/member/players/player/33010/news'],
  [`${site}/player/news/`, `${site}/player/news/`],
  [`${site}/prizes`, `${site}/prizes`],
  ['https://elsewhere.example/register', 'https://elsewhere.example/register'],
  ['', ''],
])('%s leads to %s', (link, expected) => {
  expect(articleLink(link, path, true)).toBe(expected)
})

test('while sign-up is closed, links to it open the page about the game', () => {
  // Without the third argument, registration counts as closed.
  expect(articleLink(`${path}/register`, path)).toBe('#/member/about')
})
