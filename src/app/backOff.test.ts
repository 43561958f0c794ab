import { expect, it } from 'vitest'
import { backOff } from './backOff'

const MINUTE = 60_000
const base = 15 * MINUTE
type Situation = Parameters<typeof backOff>[0]

it.each<[string, Partial<Situation>, number]>([
  ['just changed', {}, 15],
  ['looked at', { quiet: 600 * MINUTE, watched: true }, 5],
  ['quiet for an hour', { quiet: 60 * MINUTE }, 60],
  ['quiet for most of a day', { quiet: 480 * MINUTE }, 240],
  ['more news than anybody reads', { plenty: true }, 240],
  ['low battery', { batteryFactor: 2 }, 30],
  ['asked before', { quiet: 120 * MINUTE, asked: 10 * MINUTE }, 50],
  ['asked before, low battery', { quiet: 120 * MINUTE, asked: 10 * MINUTE, batteryFactor: 2 }, 110],
  ['asked for, asked a moment ago', { soon: true, asked: 20_000 }, 2 / 3],
  ['asked for, asked long ago', { soon: true, asked: 2 * MINUTE }, 1 / 60],
  ['in ten seconds, while looked at', { soon: 10, watched: true }, 1 / 6],
  ['at once', { soon: 0, quiet: 999 * MINUTE }, 1 / 60],
  [
    'a rare thing, lately changed',
    { base: 240 * MINUTE, quiet: 30 * MINUTE, asked: 10 * MINUTE, batteryFactor: 2 },
    470,
  ],
  ['the device clock was set back', { asked: -MINUTE }, 15],
])('waits: %s', (_, situation, minutes) => {
  expect(backOff({ base, quiet: 0, ...situation }) / MINUTE).toBeCloseTo(minutes, 6)
})
