import { expect, it } from 'vitest'
import { teamHome } from './teamHome'

it.each([
  ['S', false, 12, 'boxscore'],
  ['B', false, 12, 'roster'],
  ['', false, 12, 'roster'],
  ['S', 13, 12, 'roster'],
  ['S', false, false, 'roster'],
])('a team of code "%s" opens, with trading %s and week %s, on its %s', (code, isTrading, period, tab) => {
  expect(teamHome({ id: 1, code }, { isTrading, period })).toBe(`/member/team/1/${tab}`)
})
