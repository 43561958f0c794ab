import { expect, it } from 'vitest'
import type { MatchupTeam } from './boxscoreRecord'
import { lineupRows } from './lineups'

it('shows the first team of a matchup on the left', () => {
  const team = (id: string, golfer: string) => ({ id, roster: [{ id: 'B1', player: { id: golfer } }] })
  const [first] = lineupRows([team('1', 'ann'), team('2', 'bo')] as MatchupTeam[])
  expect(first!.slots.map((slot) => slot!.player!.id)).toEqual(['ann', 'bo'])
})
