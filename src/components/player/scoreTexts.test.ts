import { expect, it } from 'vitest'
import {
  headlineParts,
  justrank,
  nth,
  orderByStat,
  shortheadline,
  shortname,
  shortstatus,
} from './scoreTexts'

it.each([
  [shortname, 'Marsh, Alden', 'A. Marsh'],
  [shortname, 'Marsh, Jr., Alden', 'A. Marsh Jr.'],
  [shortname, 'Marsh, AB', 'AB Marsh'],
  [shortname, 'Marsh, A. B.', 'AB Marsh'],
  [shortname, ', Alden', ', Alden'],
  [shortname, undefined, ''],
  [shortstatus, 'End of Round 2', 'Round 2'],
  [shortstatus, 'Finished', 'Final'],
  [shortheadline, ' T4: End of Round 2, -6', 'T4: Round 2, -6'],
  [justrank, 'T12: -4 thru 15', 'T12'],
  [justrank, 'Cut', 'Cut'],
  [nth, 1, '1st'],
  [nth, '22', '22nd'],
  [nth, 13, '13th'],
  [nth, 101, '101'],
  [nth, 'T3', 'T3'],
])('%o shortens %o', (filter, value, expected) => {
  expect(filter(value as string)).toBe(expected)
})

it('sorts by a statistic, then by the next field, and puts golfers without it last', () => {
  const points = (value: unknown) => [{ abbr: 'Points', value }]
  const rows = [
    { id: 'none', salary: 5 },
    { id: 'nine', salary: 1, stats: points('9') },
    { id: 'ten', salary: 1, stats: points('10') },
    { id: 'dear ten', salary: 2, stats: points(10) },
  ]
  expect(orderByStat(rows, 'Points,salary').map(({ id }) => id)).toEqual(['dear ten', 'ten', 'nine', 'none'])
  expect(orderByStat(rows, '-Points, salary').map(({ id }) => id)).toEqual([
    'none',
    'nine',
    'dear ten',
    'ten',
  ])
})

it.each([
  ['T80: Running, +5 thru 14', ['T80: ', 'Running, ', '+5 thru 14']],
  ['T4: Round 2, -6', ['T4: ', 'Round 2, ', '-6']],
  ['Tee time: 9:40 AM', ['', 'Tee time: ', '9:40 AM']],
  ['Cut', ['Cut', '', '']],
])('takes %o apart', (headline, parts) => {
  expect(Object.values(headlineParts(headline))).toEqual(parts)
})
