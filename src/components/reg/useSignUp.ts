import { inject, type InjectionKey, type Ref } from 'vue'
import type { RegistrationForm } from './RegistrationFormService'

/** What the frame of a sign-up provides to the steps inside it. */
export interface SignUp {
  form: RegistrationForm
  /** The year of the season for which people can sign up now. False if sign-ups are closed. */
  isRegistration: Readonly<Ref<number | string | false>>
  /** True if golfers can be picked now. Otherwise the new team gets only a name. */
  hasPicks: Readonly<Ref<boolean>>
  /** Which steps are complete. */
  steps: Readonly<{ account: boolean; team: boolean }>
  /**
   * Opens the next step. Visitors can go back to the page before. For somebody who has just signed in, the new page
   * replaces it.
   */
  open(address: string): Promise<unknown>
  /** Opens "Set Lineup", or "Set Team Name" if no golfers can be picked now. */
  toTeam(): Promise<unknown>
  /** Reads the game's calendar again. If the current step is no longer possible, opens another screen. */
  readCalendar(): void
  /** True if golfers were picked but trading has ended since then. The game would refuse them. */
  hasLatePicks(): boolean
  /** Ends the sign-up and opens My Teams or the sign-in. If the form would be lost, asks first. */
  cancelRegistration(): Promise<void>
}

export const signUpKey: InjectionKey<SignUp> = Symbol('sign-up')

export function useSignUp(): SignUp {
  const signUp = inject(signUpKey)
  if (!signUp) throw new Error('Not inside a sign-up.')
  return signUp
}
