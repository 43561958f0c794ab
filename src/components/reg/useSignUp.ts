import { inject, type InjectionKey, type Ref } from 'vue'
import type { RegistrationForm } from './RegistrationFormService'

/** What the frames of a sign-up share with its steps. */
export interface SignUp {
  form: RegistrationForm
  /** Year of the season for which teams are signed up; false once that is over. */
  isRegistration: Readonly<Ref<number | string | false>>
  /** A new team picks its golfers now; otherwise it only gets a name. */
  hasPicks: Readonly<Ref<boolean>>
  /** The steps that are done. */
  steps: Readonly<{ account: boolean; team: boolean }>
  /** A visitor finds back to what he has typed; who has just been signed in has no use for that page. */
  open(address: string): Promise<unknown>
  /** Opens the step in which the new team gets its golfers, or only its name. */
  toTeam(): Promise<unknown>
  /** Leads to another screen where the calendar no longer allows the one in view. */
  readCalendar(): void
  /** Trading has ended since golfers were picked: the game would refuse them. */
  hasLatePicks(): boolean
  /** Asks if something would be lost, and leads to My Teams or to the sign-in. */
  cancelRegistration(): Promise<void>
}

export const signUpKey: InjectionKey<SignUp> = Symbol('sign-up')

export function useSignUp(): SignUp {
  const signUp = inject(signUpKey)
  if (!signUp) throw new Error('Not inside a sign-up.')
  return signUp
}
