import { inject, type InjectionKey, type Ref } from 'vue'
import type { RegistrationForm } from './RegistrationFormService'

/** Shared by the frame of a sign-up with the steps inside it. */
export interface SignUp {
  form: RegistrationForm
  /** The season for which teams can be signed up, by its year. False while sign-ups are closed. */
  isRegistration: Readonly<Ref<number | string | false>>
  /** Golfers can be picked now. Otherwise the new team only gets a name. */
  hasPicks: Readonly<Ref<boolean>>
  /** Which steps are done. */
  steps: Readonly<{ account: boolean; team: boolean }>
  /**
   * Opens the next step. For a member who has just been signed in, it replaces the visitors' page; a visitor can go back
   * to what they have typed.
   */
  open(address: string): Promise<unknown>
  /** Opens "Set Lineup", or "Set Team Name" while no golfers can be picked. */
  toTeam(): Promise<unknown>
  /** Checks what the calendar allows now, and opens another screen if the current step is no longer possible. */
  readCalendar(): void
  /** Trading has ended since the golfers were picked, so the game would refuse them. */
  hasLatePicks(): boolean
  /** Leads to My Teams or to the sign-in. Asks first if the form would be lost. */
  cancelRegistration(): Promise<void>
}

export const signUpKey: InjectionKey<SignUp> = Symbol('sign-up')

export function useSignUp(): SignUp {
  const signUp = inject(signUpKey)
  if (!signUp) throw new Error('Not inside a sign-up.')
  return signUp
}
