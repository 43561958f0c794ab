// @vitest-environment node
import { expect, it } from 'vitest'
import { setSpeed, step } from '../world/play'
import { createWorld } from '../world/seed'
import { tournamentResults } from '../world/scoring'
import { asker } from './audit'
import type { Body, Fields } from './client'

const LIST = '/golf/razevivez/player'

/**
 * Reads the first page only to learn how many there are, then fetches them all, including the
 * first one again. The salary is put before the name so that it can be parsed from the text.
 */
function listed(fields: Fields): string[] {
  const { get } = asker(createWorld('live'), '')
  const first = get(LIST, { ...fields, page: 0, limit: 40 })
  // Pages count from 0 and `total` is the number of the last one. The 140 golfers at 40 a page
  // fill pages 0 to 3, so `total` is 3 and four pages are fetched.
  const pages = Array.from({ length: first.page.total + 1 }, (_, page) =>
    get(LIST, { ...fields, page, limit: 40 }),
  )
  return pages.flatMap(({ player }: Body) => player.map(({ name, salary }: Body) => `${salary} ${name}`))
}

it('lists every golfer once on all pages, highest salary first', () => {
  const golfers = listed({ sortby: 'salary', sortorder: 'desc' })
  expect(new Set(golfers).size).toBe(140)
  const salaries = golfers.map((golfer) => parseFloat(golfer))
  // Only the order of the salaries is compared, so golfers who cost the same may come in any
  // order.
  expect(salaries).toEqual([...salaries].sort((a, b) => b - a))
})

it.each([
  ['sorvall, MIKK', ['13.5 Sörvall, Mikkél']],
  ["o'dw", ["17.5 O'Dwennin, Pascal"]],
  ['j&k', ['12.5 Tarnley, J&K']],
])('finds golfers by "%s", ignoring case and accents', (search, found) => {
  expect(listed({ search })).toEqual(found)
})

it('finds two pages of golfers with "an", and reports when no golfer matches', () => {
  const found = listed({ search: 'an' })
  expect(found.length).toBeGreaterThan(40)
  expect(new Set(found).size).toBe(found.length)
  const { get } = asker(createWorld('live'), '')
  // A search or team name that matches nothing and a page after the last one all give the same
  // error, not an empty list.
  for (const fields of [{ search: 'zzz' }, { teamname: 'Eagles' }, { page: 9 }] as Fields[]) {
    expect(get(LIST, fields).error).toBe('No golfers found.')
  }
})

it('shares the prize money by rank, and equally between tied golfers', () => {
  const world = createWorld('live')
  setSpeed(world, 0)
  step(world, 'end')
  const results = [...tournamentResults(world, world.tournaments.get('7012')!).values()]
  // Keeps the headlines that begin with a place, such as "3" or, for a tie, "T3". Tied golfers
  // then end up under the same number in `places`.
  const paid = results.filter(({ headline }) => /^T?\d/.test(headline))
  const places = new Map<number, number[]>()
  for (const { headline, total } of paid) {
    const place = Number(/\d+/.exec(headline)![0])
    places.set(place, [...(places.get(place) ?? []), total!])
  }
  const percent = [18, 11, 7, 5, 4.2, 3.6, 3.3, 3.1, 2.9, 2.7]
  for (const [place, totals] of places) {
    expect(new Set(totals).size).toBe(1)
    const shares = percent.slice(place - 1, place - 1 + totals.length)
    // Percentages are listed for ten places only. A tie that reaches beyond them, such as two
    // golfers in tenth place, can't be calculated here and is skipped.
    if (shares.length < totals.length) continue
    const sum = shares.reduce((all, one) => all + one, 0)
    // Tied golfers share the percentages of all the places they fill. Two in second place get (11
    // + 7) × 80,000 / 2 = 720,000 each. Rounding to cents before cutting them off keeps a tiny
    // floating-point error from costing a whole unit.
    expect(totals[0]).toBe(Math.floor(Math.round((sum * 80_000 * 100) / totals.length) / 100))
  }
  const others = results.filter((one) => !paid.includes(one))
  // Without this, the next check would also pass on an empty list.
  expect(others.length).toBeGreaterThan(50)
  expect(others.every(({ total }) => total === 0)).toBe(true)
})
