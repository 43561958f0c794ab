import type { Params } from '@/app/HttpService'
import type { RegistrationForm } from './RegistrationFormService'

const names = [
  'firstname',
  'lastname',
  'address',
  'city',
  'state',
  'country',
  'postalcode',
  'teamname',
  'homephone',
  'email',
  'password',
  'passhintquestion',
  'passhintanswer',
] satisfies (keyof RegistrationForm)[]

/** Returns the request fields for the account and the new team's name. */
export function accountFields(form: RegistrationForm): Params {
  // Send the security question and its answer only together. One without the other couldn't help a member who forgets
  // the password.
  const hasHint = !!form.passhintquestion && !!form.passhintanswer
  const known = names
    .filter((name) => form[name] && (hasHint || !name.startsWith('passhint')))
    .map((name) => [name, form[name]])
  const mail = form.optin !== undefined && { optin: form.optin ? 'Y' : 'N', optin_save: 1 }
  return { ...Object.fromEntries(known), ...mail }
}
