import { inject, type InjectionKey, type Ref } from 'vue'
import type { RegistrationForm } from './RegistrationFormService'

/** Data and functions that all steps of a sign-up share. The frame around them provides these. */
export interface SignUp {
  form: RegistrationForm
  /** The year of the season for which people can sign up now, or false while sign-ups are closed. */
  isRegistration: Readonly<Ref<number | string | false>>
  /** True if golfers can be picked now. Otherwise the new team gets only a name. */
  hasPicks: Readonly<Ref<boolean>>
  /** True for each step that is complete. */
  steps: Readonly<{ account: boolean; team: boolean }>
  /**
   * Opens the next step. Visitors can go back to the step before. For signed-in members the next step replaces it.
   */
  open(address: string): Promise<unknown>
  /** Opens "Set Lineup", or "Set Team Name" if no golfers can be picked now. */
  toTeam(): Promise<unknown>
  /**
   * Checks again if people can sign up and pick golfers now. If the current step is no longer possible, opens another
   * screen.
   */
  readCalendar(): void
  /** True if the member has picked golfers but trading has ended since then. The game would refuse the lineup. */
  hasLatePicks(): boolean
  /** Ends the sign-up and opens My Teams or "Sign In". If anything was typed, asks first. */
  cancelRegistration(): Promise<void>
}

export const signUpKey: InjectionKey<SignUp> = Symbol('sign-up')

export function useSignUp(): SignUp {
  const signUp = inject(signUpKey)
  if (!signUp) throw new Error('Not inside a sign-up.')
  return signUp
}
