import { expect, it } from 'vitest'
import { teamHome } from './teamHome'

it.each([
  ['S', false, 12, 'boxscore'],
  ['B', false, 12, 'roster'],
  ['', false, 12, 'roster'],
  ['S', 13, 12, 'roster'],
  ['S', false, false, 'roster'],
])('opens a team of code "%s", trading %s, week %s, on its %s', (code, isTrading, period, tab) => {
  expect(teamHome({ id: 1, code }, { isTrading, period })).toBe(`/member/team/1/${tab}`)
})
