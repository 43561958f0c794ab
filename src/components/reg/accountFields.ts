import type { Params } from '@/app/HttpService'
import { phoneDigits } from '@/components/layout/form/fieldProblems'
import { splitName } from '@/components/layout/form/splitName'
import { useLoginService, type Member } from '@/components/login/LoginService'
import type { RegistrationForm } from './RegistrationFormService'

const names = [
  'firstname',
  'lastname',
  'address',
  'city',
  'state',
  'country',
  'postalcode',
  'homephone',
  'email',
  'password',
  'passhintquestion',
  'passhintanswer',
] as const

type Account = Partial<Record<(typeof names)[number], unknown>>

function accountFields(account: Account): Params {
  // Send the security question and its answer only together. One without the other couldn't help a member who forgets
  // the password.
  const hasHint = !!account.passhintquestion && !!account.passhintanswer
  const known = names
    .filter((name) => account[name] && (hasHint || !name.startsWith('passhint')))
    .map((name) => [name, account[name]])
  return Object.fromEntries(known)
}

/** Returns the request fields for the account that a visitor has typed. */
export const newAccountFields = (form: RegistrationForm): Params => ({
  ...accountFields({ ...form, ...splitName(form.fullname ?? '') }),
  ...(form.optin !== undefined && { optin: form.optin ? 'Y' : 'N', optin_save: 1 }),
})

/**
 * Asks the game for the signed-in member's account, and returns its request fields. They include the password, so ask
 * right before the order is sent, and keep them nowhere.
 */
export async function memberFields(): Promise<Params> {
  const { address, hint, answer, ...account } = (await useLoginService().getAuth()) as Partial<Member>
  return accountFields({
    ...account,
    ...address,
    homephone: phoneDigits(address?.homephone),
    passhintquestion: hint,
    passhintanswer: answer,
  })
}
