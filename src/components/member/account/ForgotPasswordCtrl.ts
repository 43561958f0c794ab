import { usePasswordRecovery } from './usePasswordRecovery'

/** A member who is signed in needs the password itself: it is asked for before the account changes. */
export const ForgotPasswordCtrl = usePasswordRecovery
