import { logger } from '@/app/logger'
import { says } from '@/app/readers'
import { isUnreachable, Outdated } from '@/app/request'
import { useLoaderService } from '@/components/layout/LoaderService'
import { tell } from '@/components/layout/popup'
import { isSignInRefused, useLoginService } from '@/components/login/LoginService'

const log = logger('MyAccountCtrl')

/** After this many wrong passwords the member is led to the recovery. */
const ATTEMPTS = 3

interface Handlers {
  /** Called with the server's reason when the password is wrong. */
  refused(text: string): void
  /** Called after too many wrong passwords. */
  lockedOut(): void
}

/**
 * Changes that could take an account from its member need the current password. Attempts in all forms count together.
 */
export function usePasswordCheck({ refused, lockedOut }: Handlers) {
  let attempts = 0

  /** True when the password is right. Otherwise the member has been told why not. */
  async function verify(password: string): Promise<boolean> {
    try {
      await useLoginService().checkAuth(password)
      return true
    } catch (reason) {
      log.info('Password not confirmed:', reason)
      useLoaderService().hide()
      // If the sign-in has ended, the service tells the member.
      if (!(reason instanceof Outdated || isSignInRefused(reason))) await explain(reason)
      return false
    }
  }

  async function explain(reason: unknown): Promise<void> {
    // A failed request says nothing about the password.
    if (isUnreachable(reason)) {
      return tell('Account Error', 'Connection failed.')
    }
    const text = (reason instanceof Error && reason.message) || 'Password does not match.'
    // "Busy." says nothing about it either.
    if (!says(text, ['password'])) return tell('Account Error', text)
    if (++attempts > ATTEMPTS) return lockedOut()
    refused(text)
    await tell('Account Error', text)
  }

  return { verify, startAnew: () => void (attempts = 0) }
}
