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

/** The account and the team's name as request fields. */
export function accountFields(form: RegistrationForm): Params {
  // The server would save an answer without its question, and the member couldn't recover the password.
  const hasHint = !!form.passhintquestion && !!form.passhintanswer
  const known = names
    .filter((name) => form[name] && (hasHint || !name.startsWith('passhint')))
    .map((name) => [name, form[name]])
  const mail = form.optin !== undefined && { optin: form.optin ? 'Y' : 'N', optin_save: 1 }
  return { ...Object.fromEntries(known), ...mail }
}
