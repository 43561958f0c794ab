/*
 * Checks which golfers count as started and which lineup places that locks.
 */
import { expect, it } from 'vitest'
import { lockStartedGolfers, readStartedGolfers, type Lockable } from './lockStartedGolfers'

it('locks golfers from their first stroke on, and places that such a golfer would leave', () => {
  const started = readStartedGolfers({ player: [{ RPPLAYERID: 1, total: '-' }, { RPPLAYERID: 2 }] })
  const [playing, waiting] = [{ id: 1 }, { id: 2 }]
  const items: Lockable[] = [
    { ...playing },
    { ...waiting, locked: true },
    { ...waiting, original: playing },
    { ...playing, original: waiting },
    { ...playing, original: false },
  ]
  // The first and third items become locked and the second unlocked. The fourth follows its
  // waiting `original`; `false` is an empty place, with nobody to lock.
  expect(lockStartedGolfers(items, started)).toBe(3)
  expect(items.map(({ locked }) => !!locked)).toEqual([true, false, true, false, false])
})
