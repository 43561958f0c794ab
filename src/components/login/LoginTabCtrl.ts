/*
 * Keeps the state that the visitors' tabs share and signs a visitor in for them. A live loop
 * copies the game's registration state into `isRegistration`, and loads the game again only if the
 * app is online and the game has expired. `login` goes through the login service, then applies a
 * pending update or opens the teams page. The frame provides all this under one key, so a screen
 * must be set up below it.
 */
import { inject, provide, ref, watch, type InjectionKey, type Ref } from 'vue'
import { useRouter } from 'vue-router'
import { listen } from '@/app/events'
import { closeKeyboard } from '@/app/keyboard'
import { logger } from '@/app/logger'
import { Outdated } from '@/app/request'
import { onScreen } from '@/app/screen'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useLiveLoop } from '@/app/useLiveLoop'
import { $flash } from '@/components/flash'
import { useGameService } from '@/components/game/GameService'
import { useDisplayModeService } from '@/components/layout/DisplayModeService'
import { useLoaderService } from '@/components/layout/LoaderService'
import { useUpdateService } from '@/components/notify/UpdateService'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { useLoginService } from './LoginService'
import { registrationWait } from './registrationWait'

const log = logger('LoginTabCtrl')

interface Credentials {
  email: string
  password: string
}

/** Shared by the frame with the screens in its tabs. */
interface LoginTabs {
  /** New teams can be signed up. */
  isRegistration: Readonly<Ref<boolean>>
  /** The password was wrong. */
  loginFailed: Ref<boolean>
  login(credentials: Credentials, visit: AbortSignal): Promise<void>
}

const key: InjectionKey<LoginTabs> = Symbol('login tabs')

/**
 * The `!` only quiets the type checker: outside the frame `inject` finds nothing, and this returns
 * undefined.
 */
export const useLoginTabs = (): LoginTabs => inject(key)!

/** The frame around the visitors' tabs. */
export function LoginTabCtrl(): void {
  const settings = useSettingsService()
  const game = useGameService()
  const loader = useLoaderService()
  const router = useRouter()
  const isRegistration = ref(false)
  const loginFailed = ref(false)

  const readCalendar = () => (isRegistration.value = !!game.isRegistration())

  const { run, resume } = useLiveLoop({
    async pass() {
      // Read before the request, so the flag follows the data at hand even when the app is offline
      // or the load fails. It is read again after the load for the new data.
      readCalendar()
      if (!settings.online || !game.hasExpired()) return true
      await game.load()
      readCalendar()
      return true
    },
    wait: (looked, batteryFactor) => (looked ? registrationWait(batteryFactor) : undefined),
    allowed: () => !useLoginService().isLoggedIn(),
  })

  listen('event:game', () => void run())
  // After a failed request the loop waits for the next change of screen.
  watch(() => router.currentRoute.value.path, resume)

  onScreen({ entering: () => useDisplayModeService().init() })

  async function login(credentials: Credentials, visit: AbortSignal): Promise<void> {
    // Reset before the online check, so a repeated try doesn't keep the mark of the last one, even
    // if it ends there.
    loginFailed.value = false
    if (!settings.online) return $flash.untilOnline('Connection failed. Check connection.')
    $flash.clear()
    loader.show('Logging in…')
    try {
      await useLoginService().login(credentials, visit)
    } catch (reason) {
      if (reason instanceof Outdated) return
      // Only an error with exactly this message marks the password as wrong. Other failures flash
      // the same text but leave the flag false.
      loginFailed.value = reason instanceof Error && reason.message === 'Login Failure'
      return $flash.error('Login failed. Please try again.')
    }
    useAnalyticsService().trackEvent('login', { method: settings.appname })
    closeKeyboard()
    // The app restarts with the new page content. Keep the form busy until then.
    if (await applyUpdate()) return new Promise(() => {})
    await router.replace('/member/teams')
  }

  /** Applies new page content. True if the app is about to restart. */
  async function applyUpdate(): Promise<boolean> {
    const updates = useUpdateService()
    if (!updates.hasPending()) return false
    loader.update('Updating…')
    // A failed update counts as "no restart", so the member still gets to the teams page.
    return updates.apply().catch((reason) => {
      log.warn('Update not applied:', reason)
      return false
    })
  }

  provide(key, { isRegistration, loginFailed, login })
}
