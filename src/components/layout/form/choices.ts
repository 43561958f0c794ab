import { sameId } from '@/app/readers'

export interface Choice {
  id: string | number
  name: string
  /** Shown in parentheses after the name. */
  owner?: string
}

/** Turns plain values into choices whose name is the value itself. */
export const choicesOf = (items: readonly (Choice | string | number)[]): Choice[] =>
  items.map((item) => (typeof item === 'object' ? item : { id: item, name: String(item) }))

/** The choices whose ids are in the field's value, in that order. Unknown ids are ignored. */
export function chosenBy(value: string, choices: Choice[], several: boolean): Choice[] {
  const ids = several ? value.split(/,\s*/) : [value]
  return ids.flatMap((id) => choices.filter((choice) => sameId(choice.id, id)))
}

export const valueOf = (chosen: Choice[]): string => chosen.map(({ id }) => id).join(',')
