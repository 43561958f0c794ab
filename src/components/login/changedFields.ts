import type { Member } from './memberRecord'

/** The form's fields that differ from the member's record, as texts. `null` clears a field. */
export function changedFields(
  form: Record<string, unknown>,
  member: Partial<Member>,
): Record<string, string> {
  const changes: Record<string, string> = {}
  for (const [name, value] of Object.entries(form)) {
    if (value === undefined || ['action', 'redirect', 'transaction'].includes(name)) continue
    const text = value === null ? '' : String(value).trim()
    const held = onRecord(member, name)
    if (value === null ? held : text !== held) changes[name] = text
  }
  return changes
}

/** The fields of the postal address lie in `address`. */
function onRecord(member: Partial<Member>, name: string): string | undefined {
  const address: Record<string, unknown> = member.address ?? {}
  const value = name in address ? address[name] : member[name]
  return value === undefined || value === null ? undefined : String(value)
}
