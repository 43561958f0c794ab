/*
 * Checks the bar lengths and the period names that `readRating` derives from a golfer's points.
 */
import { expect, it } from 'vitest'
import { readRating } from './readRating'

// Shares are rounded up and kept between 4 and 99: 45 of 120 is 37.5%, so 38, and 2 of 100 becomes
// 4. In the third row the golfer's own 150 beats the leader's 120 and sets the scale.
it.each([
  { lastweek: 30, leader: 120, average: 45, own: 25, mean: 38 },
  { lastweek: 2, leader: 100, average: '50', own: 4, mean: 50 },
  { lastweek: '150', leader: 120, average: 45, own: 99, mean: 30 },
  // If nobody had points, no bar may be full.
  { lastweek: 0, leader: undefined, average: 0, own: 4, mean: 4 },
  { lastweek: -5, leader: 0, average: '-', own: 4, mean: 4 },
])('compares $lastweek points with the best golfer’s $leader', ({ lastweek, leader, average, own, mean }) => {
  const ratio = { status: 'warm', week: '7', lastweek, average, leader: { id: 1, name: '', total: leader } }
  const rating = readRating(ratio, { isScoring: () => 8, isInPlayoffs: () => false })
  expect(rating).toEqual({ status: 'warm', period: 'Last Week', own, average: mean })
})

it.each([
  ['This Week', 12],
  ['Last Week', 18],
  ['This Rnd', 20],
  ['Last Rnd', 19],
])('says which period the points are from: %s', (period, week) => {
  // Week 12 is being scored itself. For the other rows it is week 20, so 18 and 19 are past.
  const scored = week > 12 ? 20 : 12
  const calendar = {
    isScoring: (asked = scored) => asked === scored && scored,
    isInPlayoffs: (asked: number) => asked > 18 && asked - 18,
  }
  expect(readRating({ status: 'hot', week, lastweek: 3 } as never, calendar)).toMatchObject({ period })
})
