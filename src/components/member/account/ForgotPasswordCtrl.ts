import { usePasswordRecovery } from './usePasswordRecovery'

/** For signed-in members who need their password to change the account. */
export const ForgotPasswordCtrl = usePasswordRecovery
