import { expect, it } from 'vitest'
import { leavesSignUp, stepOf } from './steps'

it.each([
  ['/reg/account', 'account'],
  ['/reg/newteam', 'team'],
  ['/member/reg/newteam/players/B1/33010/news', 'team'],
  ['/reg/newteam/form', 'team'],
  ['/member/reg/package', 'package'],
  ['/reg/newteam/privacy', undefined],
  ['/member/reg/rules', undefined],
  ['/auth/reg', undefined],
])('%s belongs to the step %s', (path, step) => expect(stepOf(path)).toBe(step))

const empty = { isStarted: false, hasTeam: false }
const account = { isStarted: true, hasTeam: false }
const team = { isStarted: true, hasTeam: true }

it.each([
  ['a visitor', '/reg/newteam', '/auth/login', account, true],
  ['a visitor', '/reg/newteam', '/auth/login', empty, false],
  ['a visitor', '/reg/newteam', '/reg/rules', account, false],
  ['a visitor', '/auth/reg', '/auth/contact', account, false],
  ['a visitor', '/auth/reg', '/', account, true],
  ['a member', '/member/reg/newteam', '/member/teams', account, false],
  ['a member', '/member/reg/package', '/member/teams', team, true],
  ['a member', '/member/reg/package', '/member/reg/rules', team, false],
  ['a member', '/member/reg/newteam', '/auth/reg', account, true],
])(
  '%s who goes from %s to %s with the form %j is asked before they lose it: %s',
  (who, from, to, form, answer) => {
    expect(leavesSignUp({ from, to, isMember: who === 'a member', ...form })).toBe(answer)
  },
)
