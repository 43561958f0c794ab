import { expect, it } from 'vitest'
import { backOff } from './backOff'

const MINUTE = 60_000
const base = 15 * MINUTE
type Situation = Parameters<typeof backOff>[0]

it.each<[string, Partial<Situation>, number]>([
  ['just changed', {}, 15],
  ['the member is looking at it', { quiet: 600 * MINUTE, watched: true }, 5],
  ['quiet for an hour', { quiet: 60 * MINUTE }, 60],
  ['quiet for most of a day', { quiet: 480 * MINUTE }, 240],
  ['there are more unread entries than anybody reads', { plenty: true }, 240],
  ['low battery', { batteryFactor: 2 }, 30],
  ['the last request was ten minutes ago', { quiet: 120 * MINUTE, asked: 10 * MINUTE }, 50],
  [
    'the last request was ten minutes ago, and the battery is low',
    { quiet: 120 * MINUTE, asked: 10 * MINUTE, batteryFactor: 2 },
    110,
  ],
  ['the next request is due soon, and the last one was 20 seconds ago', { soon: true, asked: 20_000 }, 2 / 3],
  [
    'the next request is due soon, and the last one was two minutes ago',
    { soon: true, asked: 2 * MINUTE },
    1 / 60,
  ],
  ['the next request is due in ten seconds', { soon: 10, watched: true }, 1 / 6],
  ['the next request is due at once', { soon: 0, quiet: 999 * MINUTE }, 1 / 60],
  [
    'this kind of data changes rarely, but has changed lately',
    { base: 240 * MINUTE, quiet: 30 * MINUTE, asked: 10 * MINUTE, batteryFactor: 2 },
    470,
  ],
  ['the device clock was set back', { asked: -MINUTE }, 15],
])('waits the right time when %s', (_, situation, minutes) => {
  expect(backOff({ base, quiet: 0, ...situation }) / MINUTE).toBeCloseTo(minutes, 6)
})
