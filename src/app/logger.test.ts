/*
 * Checks what reaches the console: the prefix with the caller's line, the masking, and the switch
 * for debug lines. `console.warn` is silenced before each test, and `logged` returns the arguments
 * of its last call. The switch is shared by all loggers, so it is turned off again after each
 * test.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { logDebugLines, logger } from './logger'
import { hideInLogs } from './masking'

const log = logger('GameService')

beforeEach(() => void vi.spyOn(console, 'warn').mockImplementation(() => {}))
afterEach(() => logDebugLines(false))
const logged = () => vi.mocked(console.warn).mock.lastCall!

it('writes the name of the module and the line of the caller', () => {
  // The first frame of this stack is this very line. The warning is logged one line below, hence
  // the 1 added in the expectation.
  const line = /:(\d+):\d+\)?$/.exec(new Error().stack!.split('\n')[1]!)![1]
  log.warn('Late')
  expect(logged()).toEqual([`[GameService:${Number(line) + 1}] Late`])
})

it.each([
  'https://game.example/list?game=40&a=tk1&authid=tk2&l=json',
  '{"member":{"token":"tk\\"1","id":7}}',
  'Password=birdie18 was refused',
  'Card 4111 1111 1111 1111 declined',
  { member: { token: 'tk1', password2: 'birdie18' }, list: [{ creditcardverif: 123 }] },
  new Error('No answer from https://game.example/?a=tk1'),
])('never shows a secret: %s', (part) => {
  log.warn(part, 'tk9')
  // `JSON.stringify` turns an Error into "{}", which would hide a leaked token, so read its stack
  // instead.
  const text = logged()
    .map((shown) => (shown instanceof Error ? shown.stack : JSON.stringify(shown)))
    .join()
  expect(text).not.toMatch(/tk[12]|birdie18|1111|123/)
})

it('hides a token anywhere in the text, and does not change the caller’s record', () => {
  hideInLogs('tk5001x')
  const record = { note: 'signed in with tk5001x', token: 'tk5001x' }
  log.warn(record)
  expect(logged()[1]).toEqual({ note: 'signed in with ***', token: '***' })
  expect(record.token).toBe('tk5001x')
})

it('writes debug lines only if they are turned on', () => {
  const debug = vi.spyOn(console, 'debug').mockImplementation(() => {})
  log.debug('quiet')
  logDebugLines(true)
  log.debug('loud')
  expect(debug).toHaveBeenCalledExactlyOnceWith('%c%s', 'color: grey', expect.stringContaining('loud'))
})
