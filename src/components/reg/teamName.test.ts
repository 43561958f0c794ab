/*
 * Pins down which team names are refused and why, how spaces are tidied, and which default name is
 * proposed.
 */
import { expect, it } from 'vitest'
import { nameProblem, proposedName, tidyName } from './teamName'

// "A1" has the least accepted length, 2, and 41 is one above the limit.
it.each([
  ['  Birdie   Bunch ', ''],
  ['A1', ''],
  ['   ', 'No team name provided.'],
  ['A', 'Invalid team name provided.'],
  ['ééé', 'The team name needs a letter from A to Z or a digit.'],
  ['x'.repeat(41), 'Team name is too long.'],
])('a team named "%s": "%s"', (name, problem) => expect(nameProblem(name)).toBe(problem))

it('keeps one space between words', () => expect(tidyName('  Birdie   Bunch ')).toBe('Birdie Bunch'))

// "Team " takes 5 of the 40 characters, so 35 of the 50 remain.
it.each([
  [{ firstname: 'Mary Ann', state: 'TX' }, 'Team Mary Ann'],
  [{ state: 'TX' }, 'Team Texas'],
  [{}, 'Your Team Name'],
  [{ firstname: 'x'.repeat(50) }, `Team ${'x'.repeat(35)}`],
])('suggests to %j the name "%s"', (owner, name) => expect(proposedName(owner)).toBe(name))
