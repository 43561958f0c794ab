/*
 * Checks how events are reduced to a category, label and value, including a numeric text as the
 * value, a `name` that wins over earlier fields and data that isn't a record.
 */
import { expect, it } from 'vitest'
import { summarise } from './summarise'

it.each([
  ['view_search_results', { search_term: 'marsh' }, { category: 'page', label: 'marsh' }],
  ['login', { method: 'QOR Golf' }, { category: 'user', label: 'QOR Golf' }],
  ['app_rate', { stars: 3 }, { category: 'app', label: 'stars', value: 3 }],
  [
    'click',
    { category: 'ads', value: '2.5', title: 'Banner' },
    { category: 'ads', label: 'Banner', value: 2.5 },
  ],
  ['click', { link: 'a', file_name: 'b', name: 'c' }, { category: 'user', label: 'c' }],
  ['click', 'no record', { category: 'user' }],
])('sums up %s %j', (name, data, summary) => {
  // `toEqual` ignores undefined properties, so a row can leave out a label or value that is
  // missing.
  expect(summarise(name, data)).toEqual(summary)
})
