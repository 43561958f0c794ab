import { logger } from '@/app/logger'
import { Outdated, ServiceError } from '@/app/request'
import { useLoaderService } from '@/components/layout/LoaderService'
import { tell } from '@/components/layout/popup'
import { useLoginService } from '@/components/login/LoginService'

const log = logger('MyAccountCtrl')

/** With the next wrong password the member is led to its recovery. */
const ATTEMPTS = 3

interface Handlers {
  /** The server turned it down, for this reason. */
  refused(text: string): void
  /** Once too often. */
  lockedOut(): void
}

/** What could take an account from its member needs the present password. All forms count together. */
export function usePasswordCheck({ refused, lockedOut }: Handlers) {
  let attempts = 0

  /** True when this is the member's password. Otherwise the member has been told. */
  async function verify(password: string): Promise<boolean> {
    try {
      await useLoginService().checkAuth(password)
      return true
    } catch (reason) {
      log.info('Password not confirmed:', reason)
      useLoaderService().hide()
      if (!(reason instanceof Outdated)) await explain(reason)
      return false
    }
  }

  async function explain(reason: unknown): Promise<void> {
    // That nobody answered says nothing of the password.
    if (reason instanceof ServiceError && !reason.refused) {
      return tell('Account Error', 'Connection failed.')
    }
    if (++attempts > ATTEMPTS) return lockedOut()
    const text = (reason instanceof Error && reason.message) || 'Password does not match.'
    refused(text)
    await tell('Account Error', text)
  }

  return { verify, startAnew: () => void (attempts = 0) }
}
