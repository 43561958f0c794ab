import { expect, it } from 'vitest'
import type { PackageRecord } from '@/components/game/gameRecord'
import { entersFree, teamLimits } from './teamLimits'

const option = (value: unknown, name = 'Registration Limit') => ({ name, value })

it.each([
  ['not set', undefined, 4],
  ['a single record', option('6'), 6],
  ['no limit', [option('0')], 0],
  ['the last one counts', [option(2), option('3')], 3],
  ['not a number', [option('none'), option(''), option(null)], 4],
  ['only a limit of Basic teams', [option('1', 'Registration Limit: Basic')], 4],
])('reads the limit of teams: %s', (_, options, limit) => expect(teamLimits(options).teams).toBe(limit))

const [free, paid, bucks] = [{ price: '0.00' }, { price: 25 }, { price: 0, fantasybucks: '50' }]
const team = (code: string, seasonpass = false) => ({ id: 1, code, seasonpass })

it.each<[string, PackageRecord[], number, boolean, ReturnType<typeof team>[], boolean]>([
  ['nothing is free', [paid, bucks, { price: '' }, {}], 2, false, [], false],
  ['a first team', [free], 0, false, [], true],
  ['one Basic team of one', [free], 1, false, [team('B')], false],
  ['one Basic team of two', [free], 2, false, [team('B')], true],
  ['a season pass', [paid], 0, true, [team('S')], true],
  ['a season pass, with a free package', [free], 0, true, [team('S')], true],
  ['a season pass used by a team', [free], 0, true, [team('S', true)], false],
])('knows whether another team is free: %s', (_, packages, basicLimit, seasonpass, teams, answer) => {
  expect(entersFree(packages, basicLimit, { seasonpass, teams })).toBe(answer)
})
