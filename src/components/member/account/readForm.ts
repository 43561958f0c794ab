/*
 * Stands between the typed form and the change that gets saved. One function picks the fields that
 * belong to the open form and brings them into the shape that is sent; the other checks those same
 * fields and returns messages under the names the form uses. An empty result means that the change
 * may go on.
 */
import { countryOf, phoneDigits } from '@/components/layout/form/fieldProblems'
import { state as stateName } from '@/components/layout/form/formatters'
import { splitName } from '@/components/layout/form/splitName'
import { isRestrictedByState } from '@/components/login/access'
import type { Team } from '@/components/login/memberRecord'
import type { AccountForm, FormName } from './accountForms'

/** The fields that the member has changed, as the server expects them. */
export function readForm(name: FormName, form: AccountForm): Record<string, string> {
  switch (name) {
    case 'name':
      return { ...splitName(form.fullname) }
    case 'address': {
      const { address, city, state } = form
      // 'k1a 0b1' gives the country 'CA' and is sent as 'K1A 0B1'. A code without a known country
      // gives an empty country.
      const country = countryOf(form.postalcode) ?? ''
      return { address, city, state, country, postalcode: form.postalcode.toUpperCase() }
    }
    case 'phone':
      return { homephone: phoneDigits(form.homephone) }
    case 'email':
      return { email: form.email }
    case 'password': {
      const { password, passhintquestion, passhintanswer } = form
      return { password, passhintquestion, passhintanswer }
    }
    case 'delete':
      return {}
  }
}

type IsBlocked = (pack: { code?: string } | undefined, place: Record<string, string>) => boolean

/** Checks a change before it is sent. Returns the problems by field. */
export function problemsWith(
  fields: Record<string, string>,
  teams: Team[],
  isBlocked: IsBlocked,
): Record<string, string> {
  // The last team restricted by state decides. Without one it is the first team that has a code,
  // or undefined if there is none.
  const strictest = teams.findLast(isRestrictedByState) ?? teams.find(({ code }) => code)
  // `password` gets no default: undefined means that this form has no password, while an empty one
  // must fail the length check.
  const { firstname = '', lastname = '', password, passhintanswer = '', state } = fields
  // Spreading `false` or an empty string adds nothing, so only real problems become keys. Both
  // name parts report under `fullname`, the one field the member sees.
  return {
    ...((firstname.length > 30 || lastname.length > 30) && { fullname: 'Cannot exceed 30 characters.' }),
    ...(password !== undefined && password.length < 6 && { password: 'Must be at least 6 characters.' }),
    ...(passhintanswer.length > 30 && { passhintanswer: 'Cannot exceed 30 characters.' }),
    ...(state &&
      isBlocked(strictest, fields) && { state: `Access denied for ${stateName(state)} residents.` }),
  }
}
