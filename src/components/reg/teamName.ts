import { withoutMarks } from '@/components/layout/form/fieldProblems'
import { state as stateName } from '@/components/layout/form/formatters'

export const LONGEST_NAME = 40

/** Returns why a team can't have the name, or an empty text if it can. */
export function nameProblem(name = ''): string {
  const tidy = tidyName(name)
  if (!tidy) return 'No team name provided.'
  if (tidy.length < 2) return 'Invalid team name provided.'
  if (!/[a-z\d]/i.test(tidy)) return 'The team name needs a letter from A to Z or a digit.'
  return tidy.length > LONGEST_NAME ? 'Team name is too long.' : ''
}

export const tidyName = (name: string) => withoutMarks(name).trim().replace(/\s+/g, ' ')

/** Returns the name that a new team gets if the member doesn't choose one. */
export function proposedName({ firstname, state }: { firstname?: string; state?: string }): string {
  const owner = firstname || stateName(state)
  return owner ? `Team ${owner}`.slice(0, LONGEST_NAME).trim() : 'Your Team Name'
}
