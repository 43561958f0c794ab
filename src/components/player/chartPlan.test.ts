/*
 * Checks which columns planChart chooses, how it labels them and how tickLabel shortens numbers.
 * The plans are compared as plain data, so no canvas is needed. Most cases go through slots, which
 * turns a plan into one line of text.
 */
import { expect, it } from 'vitest'
import { planChart, tickLabel } from './chartPlan'

/**
 * Plans a chart for a golfer who scored 5 points in week 5, 9 in week 9 and so on. Returns its bars as "5=5 6 7 8
 * 9=9"; a week without a bar has only its label.
 */
function slots(current: number | false, periods: number[], round = (_: number): number | boolean => false) {
  const items = periods.map((id) => ({ id, total: String(id), playoffs: Number(round(id)) }))
  return planChart(items, { current, roundOf: round })
    .slots.map(({ label, value }) => (value === undefined ? label : `${label}=${value}`))
    .join(' ')
}

/**
 * Newest first, for example 3, 2, 1 for a count of 3, so the plan has to sort the periods itself.
 */
const first = (count: number) => Array.from({ length: count }, (_, index) => count - index)

// Ten columns fit, so in week 12 the chart starts at 3. In week 18 it would start at 9, but a
// golfer who played only in 2 and 5 gets the columns 2 to 11.
it.each([
  ['the last ten periods', 12, first(12), '3=3 4=4 5=5 6=6 7=7 8=8 9=9 10=10 11=11 12=12'],
  ['gaps for periods without the golfer', 15, [15, 14, 9], '6 7 8 9=9 10 11 12 13 14=14 15=15'],
  ['no gap before the golfer’s first period', 8, [3, 8, 5], '3=3 4 5=5 6 7 8=8'],
  ['places up to the current period', 12, [6, 5], '3 4 5=5 6=6 7 8 9 10 11 12'],
  ['the golfer’s periods, even if they were long ago', 18, [5, 2], '2=2 3 4 5=5 6 7 8 9 10 11'],
  ['the end of a season that is over', false, first(12), '3=3 4=4 5=5 6=6 7=7 8=8 9=9 10=10 11=11 12=12'],
] as const)('the chart shows %s', (_, current, periods, shown) =>
  expect(slots(current, [...periods])).toBe(shown),
)

// Week 19 is round 1. Counting back from it gives round 0 for the empty week 18, which therefore
// keeps its number, while weeks 20 and 21 get their rounds from roundOf.
it('numbers the rounds of the playoffs', () =>
  expect(slots(21, [17, 19], (period) => period > 18 && period - 18)).toBe(
    '12 13 14 15 16 17=17 18 R1=19 R2 R3',
  ))

it('opens the right period after a tap on a bar, whatever the order of the list', () => {
  const items = [
    { id: 1, total: '-' },
    { id: '3', total: 0, isLive: true },
    { id: 2, total: -5, event: [{ isLive: true }] },
  ]
  // Sorting by week puts the list's indexes in the order 0, 2, 1. Zero points become 0.25 to stay
  // visible, while "-" gives no bar.
  const { slots } = planChart(items, { current: 3, roundOf: () => false })
  expect(slots.map(({ position, value, isLive }) => [position, value, isLive])).toEqual([
    [0, undefined, false],
    [2, -5, true],
    [1, 0.25, true],
  ])
})

it('shows how the points of a single period add up', () => {
  const details = ['Eagles', 'Pts', 'Pars'].map((name) => ({ name, value: '7' }))
  const items = [
    { id: 3, event: [{ location: 'Open' }], details: [{ abbr: 'X', value: 1, protected: 'Y' }, ...details] },
  ]
  const plan = planChart(items, { current: 3, roundOf: () => false })
  // A single period switches to its statistics. The protected line is left out, and the remaining
  // three are too many for horizontal bars.
  expect(plan).toMatchObject({ isFlat: false, title: 'Open', measure: 'QOR Points' })
  expect(plan.slots.map(({ label }) => label)).toEqual(['Eagles', 'Points', 'Pars'])
})

it.each([
  [2.5, ''],
  [1000, '1.0 K'],
  [12000, '12 K'],
  [2.5e6, '2.5 M'],
  [1e7, '10 M'],
  [-1500, '-1500'],
])('%d reads "%s" beside the bars', (value, label) => expect(tickLabel(value)).toBe(label))
