/*
 * Checks the order of rows sorted by one or more fields, and that the sort works on the array it
 * was given.
 */
import { expect, it } from 'vitest'
import { orderByNumber } from './orderByNumber'

// In "!b, a" no row has a field `b`, so all tie there and `a` decides. "9a" isn't a number, so it
// is compared with "10" as text and comes second.
it.each<[string, string | string[], unknown[], unknown[]]>([
  ['numbers', 'a', [2, 10, 1], [1, 2, 10]],
  ['numbers in texts', 'a', ['1,250', '999', ' 10.5 '], [' 10.5 ', '999', '1,250']],
  ['in reverse, rows without a value last', '-a', [3, undefined, 5, null], [5, 3, undefined, null]],
  ['rows without a value first', '!b, a', ['b', null, 'a'], [null, 'a', 'b']],
  ['words, whatever their case', ['a'], ['bravo', 'Alpha', 'charlie'], ['Alpha', 'bravo', 'charlie']],
  ['numbers among words', 'a', ['9a', '10'], ['10', '9a']],
])('sorts rows by %s', (_, fields, values, expected) => {
  const rows = values.map((a) => ({ a }))
  expect(orderByNumber(rows, fields)).toBe(rows)
  expect(rows.map(({ a }) => a)).toEqual(expected)
})

it('compares the next field of equal rows, and keeps the order of rows that are equal in all', () => {
  // A function, because sorting changes the array and each check needs the first order again.
  const rows = () => [
    { rank: '2', wins: 1, id: 'a' },
    { rank: 1, wins: 3, id: 'b' },
    { rank: '1.0', wins: 5, id: 'c' },
    { rank: 2, wins: 1, id: 'd' },
  ]
  const ids = (list: { id: string }[]) => list.map(({ id }) => id).join('')
  expect(ids(orderByNumber(rows(), 'rank,-wins'))).toBe('cbad')
  // Reversing flips the finished list, ties included: "a" and "d" are equal in both fields, yet
  // "d" now comes first.
  expect(ids(orderByNumber(rows(), 'rank, -wins', true))).toBe('dabc')
  expect(orderByNumber(undefined, 'rank')).toBeUndefined()
})
