/** "Mary Ann Smith" is Mary Ann, of the Smiths. */
export function splitName(fullname: string): { firstname: string; lastname?: string } {
  const [, firstname, lastname] = /^(.*\S)\s+(\S+)$/s.exec(fullname.trim()) ?? []
  return lastname ? { firstname: firstname!, lastname } : { firstname: fullname.trim() }
}
