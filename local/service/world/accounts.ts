import { createHash, randomBytes } from 'node:crypto'
import type { Member, Token, World } from '../types'

export interface Problem {
  /** Name of the form field that is wrong. The app marks it. */
  name: string
  content: string
}

export function memberByEmail(world: World, email: string): Member | undefined {
  const wanted = email.trim().toLowerCase()
  return [...world.members.values()].find(
    (member) => !member.deleted && member.email.toLowerCase() === wanted,
  )
}

/** Makes a token for a sign-in. Each has its own, so that signing out on one device doesn't affect others. */
export function issueToken(world: World, member: Member): string {
  const start = `tk${member.id}x${randomBytes(6).toString('hex')}`
  return addToken(world, member, start + seal(start, member)).text
}

function addToken(world: World, member: Member, text: string): Token {
  const token = { text, member: member.id, ended: false, left: member.tokenLasts }
  world.tokens.set(text, token)
  return token
}

/**
 * The last 12 characters of a token. By them the service recognizes its own tokens after a restart. They depend on the
 * e-mail address, because a new member may then get the id of a former one.
 */
const seal = (start: string, { email }: Member) =>
  createHash('sha256')
    .update(start + email)
    .digest('hex')
    .slice(0, 12)

/** Finds a token. One from before a restart is still good, unless the member has been signed out on all devices since. */
export function findToken(world: World, text: string | null | undefined): Token | undefined {
  const known = world.tokens.get(text ?? '')
  if (known || !text) return known
  const member = world.members.get(Number(/^tk(\d+)x/.exec(text)?.[1]))
  const start = text.slice(0, -12)
  if (!member || member.signedOut || text !== start + seal(start, member)) return undefined
  return addToken(world, member, text)
}

/** Signs a member out on all devices. */
export function endTokens(world: World, member: Member): void {
  member.signedOut = true
  for (const token of world.tokens.values()) if (token.member === member.id) token.ended = true
}

/** Counts a request. Some members' tokens end after a number of requests, to test what the app does then. */
export function spendToken(world: World, text: string | null): void {
  const token = findToken(world, text)
  if (token?.left !== undefined && token.left-- <= 0) token.ended = true
}

// ---------------------------------------------------------------- the fields of an account

interface Field {
  /** Name of the field in `Member`. The form's field may have another name. */
  key: Exclude<keyof Member, 'league' | 'mail'>
  /** Name of the field in error texts. The app finds out from it which field to mark. */
  label: string
  valid: (value: string, country: string) => boolean
  /**
   * True if the field may be empty, such as parts of the address. Names, e-mail address and password are required.
   */
  optional?: boolean
}

const upTo = (longest: number) => (value: string) => value.length <= longest
const POSTAL = new Map([
  ['US', /^\d{5}([ -]?\d{4})?$/],
  ['CA', /^[a-z]\d[a-z][ -]?\d[a-z]\d$/i],
])

const FIELDS: Record<string, Field> = {
  firstname: { key: 'first', label: 'first name', valid: upTo(30) },
  lastname: { key: 'last', label: 'last name', valid: upTo(30) },
  email: { key: 'email', label: 'email address', valid: isEmail },
  password: { key: 'password', label: 'password', valid: (value) => value.length >= 6 && value.length <= 30 },
  passhintquestion: { key: 'question', label: 'question', valid: upTo(120) },
  passhintanswer: { key: 'answer', label: 'answer', valid: upTo(60) },
  address: { key: 'address', label: 'address', valid: upTo(100), optional: true },
  city: { key: 'city', label: 'city', valid: upTo(30), optional: true },
  state: { key: 'state', label: 'state', valid: upTo(30), optional: true },
  postalcode: {
    key: 'postalcode',
    label: 'postal code',
    valid: (value, country) => POSTAL.get(country)?.test(value) ?? value.length <= 12,
    optional: true,
  },
  country: { key: 'country', label: 'country', valid: (value) => /^[A-Z]{2}$/.test(value), optional: true },
  homephone: {
    key: 'phone',
    label: 'phone number',
    valid: (value) => value.replace(/\D/g, '').length >= 10,
    optional: true,
  },
}

export function isEmail(value: string): boolean {
  return value.length <= 120 && /^[^\s@]+@[^\s@.]+(\.[^\s@.]+)+$/.test(value)
}

/** Reads the fields of an account from a form. Returns the values, and what is wrong with them. */
export function readAccount(world: World, params: URLSearchParams, member?: Member) {
  const values: Partial<Member> = {}
  const problems: Problem[] = []
  const country = params.get('country') || member?.country || 'US'
  for (const [name, { key, label, valid, optional }] of Object.entries(FIELDS)) {
    const typed = params.get(name)
    const value = name === 'password' ? typed : typed?.trim()
    if (value === undefined || value === null) continue
    const right = value ? valid(value, country) : optional
    if (!right) problems.push({ name, content: `Invalid ${label} provided.` })
    values[key] = value as never
  }
  const owner = values.email && memberByEmail(world, values.email)
  if (owner && owner !== member)
    problems.push({ name: 'email', content: 'This email is already registered.' })
  return { values, problems }
}

/** Reads yes or no, which may be sent as "Y" and "N", "true" and "false" or "1" and "0". */
export function yesOrNo(value: string | null): 'Y' | 'N' | undefined {
  if (/^(y|yes|t|true|1)$/i.test(value ?? '')) return 'Y'
  return /^(n|no|f|false|0)$/i.test(value ?? '') ? 'N' : undefined
}

const NEEDED = ['firstname', 'email', 'password', 'passhintquestion', 'passhintanswer']

/**
 * Reads a new account from a form, and returns what is wrong with it. Only `open` adds the account to the game, so a
 * refused request creates none.
 */
export function newAccount(world: World, params: URLSearchParams) {
  const { values, problems } = readAccount(world, params)
  const missing = NEEDED.filter((name) => !params.has(name))
  problems.push(...missing.map((name) => ({ name, content: `No ${FIELDS[name]!.label} provided.` })))

  const members = [...world.members.values()]
  const member: Member = {
    ...BLANK,
    ...values,
    id: 1 + Math.max(...members.map(({ id }) => id)),
    number: 1 + Math.max(...members.map(({ number }) => number)),
    mail: yesOrNo(params.get('optin')) ?? 'N',
  }
  const open = (): Member => {
    world.members.set(member.id, member)
    return member
  }
  return { problems, member, open }
}

/** The data of a new member who hasn't filled in any field. */
export const BLANK: Omit<Member, 'id' | 'number'> = {
  email: '',
  password: '',
  question: '',
  answer: '',
  first: '',
  last: '',
  address: '',
  city: '',
  state: '',
  postalcode: '',
  country: '',
  phone: '',
  league: 'Y',
  mail: 'N',
  pass: null,
  trades: 0,
  fantasybucks: 0,
  reviewer: false,
  deleted: false,
}
