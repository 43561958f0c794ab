import { says } from '@/app/readers'

/** The forms of the account and their titles. */
export const titles = {
  name: 'Update Name',
  address: 'New Address',
  phone: 'New Phone Number',
  email: 'New Email',
  password: 'Update Password',
  delete: 'Delete Account',
}

export type FormName = keyof typeof titles

/** What each form changes. */
export const subjects: Record<FormName, string> = {
  name: 'name',
  address: 'address',
  phone: 'phone number',
  email: 'email address',
  password: 'password',
  delete: 'account',
}

/** The fields of all forms, named as the server names them. */
export const emptyForm = () => ({
  fullname: '',
  address: '',
  city: '',
  state: '',
  postalcode: '',
  homephone: '',
  email: '',
  password: '',
  passhintquestion: '',
  passhintanswer: '',
  oldpass: '',
})

export type AccountForm = ReturnType<typeof emptyForm>

/** Phrases in an error, and the field that each is about. The first match counts. */
const words: [phrase: string, field: string][] = [
  ['first name', 'firstname'],
  ['last name', 'lastname'],
  ['email', 'email'],
  ['original', 'oldpass'],
  ['password', 'password'],
  ['question', 'passhintquestion'],
  ['passhintquestion', 'passhintquestion'],
  ['answer', 'passhintanswer'],
  ['passhintanswer', 'passhintanswer'],
  ['address', 'address'],
  ['city', 'city'],
  ['state', 'state'],
  ['province', 'state'],
  ['country', 'country'],
  ['zip', 'postalcode'],
  ['postal', 'postalcode'],
  ['phone', 'homephone'],
]

export const fieldIn = (text: string): string | undefined =>
  words.find(([phrase]) => says(text, [phrase]))?.[1]
