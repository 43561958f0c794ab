/** The last word is the last name: "Mary Ann Smith" gives "Mary Ann" and "Smith". */
export function splitName(fullname: string): { firstname: string; lastname?: string } {
  const [, firstname, lastname] = /^(.*\S)\s+(\S+)$/s.exec(fullname.trim()) ?? []
  return lastname ? { firstname: firstname!, lastname } : { firstname: fullname.trim() }
}
