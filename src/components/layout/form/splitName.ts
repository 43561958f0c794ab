import { fullNameProblem } from './fieldProblems'

/** The last word is the last name: "Mary Ann Smith" gives "Mary Ann" and "Smith". */
export function splitName(fullname: string): { firstname: string; lastname?: string } {
  const [, firstname, lastname] = /^(.*\S)\s+(\S+)$/s.exec(fullname.trim()) ?? []
  return lastname ? { firstname: firstname!, lastname } : { firstname: fullname.trim() }
}

/** The game stores up to 30 characters of the first and of the last name. It refuses longer ones after the payment. */
export function accountNameProblem(text: string): string {
  const isLong = Object.values(splitName(text)).some((name) => name.length > 30)
  return fullNameProblem(text) || (isLong ? 'At most 30 characters each' : '')
}
