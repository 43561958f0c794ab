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

it.each([
  ['/reg/newteam', '/auth/login', true],
  ['/reg/newteam', '/reg/rules', false],
  ['/auth/reg', '/auth/contact', false],
  ['/auth/contact', '/auth/login', true],
  ['/auth/reg', '/', true],
  ['/member/reg/package', '/member/teams', true],
  ['/member/reg/package', '/member/reg/rules', false],
])('the way from %s to %s ends a sign-up: %s', (from, to, isEnd) => {
  expect(leavesSignUp(from, to)).toBe(isEnd)
})
