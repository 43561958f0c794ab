import { listen } from '@/app/events'
import { useSettingsService } from '@/app/settings/SettingsService'
import { isSignInRefused, useLoginService, type Member } from './LoginService'

/** ms until the game is asked again. */
const AGAIN = 10_000

/**
 * The signed-in member. The phone may have lost their record, but not the sign-in: then this waits until the game can be
 * reached and has restored it. Resolves with `undefined` if nobody is signed in.
 */
export async function waitForMember(): Promise<Member | undefined> {
  const login = useLoginService()
  const settings = useSettingsService()
  while (!login.isLoggedIn() && (settings.get('authid') || !settings.isTokenKnown())) {
    try {
      await login.restore()
    } catch (reason) {
      if (isSignInRefused(reason)) return undefined
      await nextOccasion()
    }
  }
  return login.getMember()
}

const nextOccasion = () =>
  new Promise<void>((done) => {
    const timer = setTimeout(end, AGAIN)
    const stop = listen('app:online', end)
    function end() {
      clearTimeout(timer)
      stop()
      done()
    }
  })
