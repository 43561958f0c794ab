/*
 * Runs `readRefusal` on one failure per row with a single mapped word, `email`, and compares the
 * texts and refused fields. Bare digits, empty content and an unreachable server all end in the
 * network text.
 */
import { expect, test } from 'vitest'
import { ServiceError } from '@/app/request'
import { readRefusal } from './readRefusal'

const refused = (error: unknown) => new ServiceError('refused', { error })
const network = 'Network error. Try again later.'

test.each([
  [refused('Account is locked'), ['Account is locked'], []],
  [refused('invalid email'), ['Not your address.'], ['email']],
  [
    refused([{ content: 'Too short', name: 'password' }, 'odd email']),
    ['Too short', 'Not your address.'],
    ['password', 'email'],
  ],
  [refused('404'), [network], []],
  [refused({ content: '' }), [network], []],
  [new ServiceError('Connection failed.', {}, 500), [network], []],
  [new Error('Unknown error.'), ['Unknown error.'], []],
])('%o gives the messages %j and the wrong fields %j', (reason, messages, fields) => {
  const refusal = readRefusal(reason, { email: ['email', 'Not your address.'] })
  expect(refusal.messages).toEqual(messages)
  // Keys keep insertion order: `password` comes from the first reason's `name`, `email` from the
  // second's text.
  expect(Object.keys(refusal.invalid)).toEqual(fields)
})
