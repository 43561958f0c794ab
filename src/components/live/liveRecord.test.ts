/*
 * Gives two teams the same golfers, one lineup covered and one not, and compares their sums.
 */
import { expect, it } from 'vitest'
import { liveTotal, type LiveFeed } from './liveRecord'

it('adds up a team’s live points, with those of the replacement if Benchsafe covers a golfer', () => {
  const player = [
    { id: 1, name: 'Ann', total: 0, protected: 12 },
    { id: 2, name: 'Bo', total: 5 },
  ]
  const roster = [{ playerid: 1 }, { playerid: 2 }]
  const covered = roster.map((slot) => ({ ...slot, status: { protected: true } }))
  const teams = [roster, covered].map((roster, index) => ({ teamid: index, disqualified: false, roster }))
  const feed: LiveFeed = { week: 6, event: [], player, teams, scoreboard: [], arrived: 0, isOld: false }
  // Uncovered, Ann's 0 and Bo's 5 make 5. Covered, Ann counts 12, while Bo has no `protected`
  // points and keeps his 5.
  expect([liveTotal(feed, 0), liveTotal(feed, 1)]).toEqual([5, 17])
})
