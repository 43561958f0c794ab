/*
 * Checks the text helpers for golfers, tournaments and statistics with tables of inputs and exact
 * results. The first table finds each helper by its name, so another case needs only another row.
 * Photos have their own table, because their result depends on the host in the settings.
 */
import { expect, it } from 'vitest'
import { useSettingsService } from '@/app/settings/SettingsService'
import * as filters from './golferTexts'

// Odd results are fixed here, too: a name that begins with a comma stays as it is, only the first
// of two apostrophes vanishes from a class name while the second becomes a hyphen, and "pts" isn't
// translated because case matters.
it.each([
  ['fullname', 'Marsh, Alden', 'Alden Marsh'],
  ['fullname', ' Marsh, III, Alden', 'Alden Marsh III'],
  ['fullname', 'Marsh, Jr., Alden', 'Alden Marsh Jr.'],
  ['fullname', ',Alden', ',Alden'],
  ['salary', 34.9, '$34.9'],
  ['salary', -2.5, '-$2.5'],
  ['salary', 12.35, '$12.4'],
  // Adding decimal numbers can leave a tiny rest like this one instead of 0.
  ['salary', 5.6e-17, '$0.0'],
  ['salary', '$1,250.5M', '$1,250.5'],
  ['salary', '-7', '-$7.0'],
  ['salary', 'abc', ''],
  ['nozeroes', '$12.0', '$12'],
  ['nozeroes', '$10', '$10'],
  ['pluralize', 'Golfer', 'Golfers'],
  ['pluralize', 'Outfield', 'Outfielders'],
  ['pluralize', 'Pass', 'Passes'],
  ['bangforthebuck', 'fire', 'On Fire'],
  ['bangforthebuck', 'HOT', 'Hot'],
  ['capitalize', 'MOSTLY cloudy', 'Mostly Cloudy'],
  ['classname', 'Lakeside Pro-Am Classic', 'lakeside-pro-am-classic'],
  ['classname', "Bird's Nest King's Cup", 'birds-nest-king-s-cup'],
  ['classname', 'A.B. Classic', 'ab-classic'],
  ['classname', 'T.B.D.', 'none'],
  ['classname', ' ', 'none'],
  ['specialchars', 'Aces & Eights', 'Aces <span class="special-char">&amp;</span> Eights'],
  ['specialchars', '<b>', '<span class="special-char">&lt;</span>b<span class="special-char">&gt;</span>'],
  ['abbrToStat', 'Pts', 'Points'],
  ['abbrToStat', 'pts', 'pts'],
] as const)('%s of %j is %j', (name, value, shown) =>
  expect((filters[name] as (value: unknown) => string)(value)).toBe(shown),
)

// A foreign host is dropped, "thumb" becomes "small" and a missing leading slash is added, so all
// three inputs give the same address.
it.each(['http://elsewhere.example/a/thumb/7.jpg', '/a/thumb/7.jpg', 'a/small/7.jpg'])(
  'the photo %s comes from the secure host',
  (photo) => expect(filters.thumbnail(photo)).toBe(`${useSettingsService().sslUrl}/a/small/7.jpg`),
)
