import { computed, ref } from 'vue'
import { backPriority, onBackButton } from '@/app/back'
import { listen } from '@/app/events'
import { loadWhenOnline } from '@/app/loadWhenOnline'
import { logger } from '@/app/logger'
import { prefetch } from '@/app/router'
import { onScreen, useInView } from '@/app/screen'
import { useSettingsService } from '@/app/settings/SettingsService'
import { bridge } from '@/bridge'
import { useGameService } from '@/components/game/GameService'
import { openSeason } from '@/components/game/openSeason'
import { colorBars } from '@/components/layout/displayModes'
import { useDisplayModeService } from '@/components/layout/DisplayModeService'
import { useRedirectService } from '@/components/layout/RedirectService'
import { useSplashScreenService } from '@/components/layout/SplashScreenService'
import { useLoginService } from '@/components/login/LoginService'
import { waitForMember } from '@/components/login/waitForMember'
import { useUpdateService } from '@/components/notify/UpdateService'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { checkStorage, reportNoConnection } from './checkStorage'

const log = logger('SplashCtrl')

const BACKGROUND = 'img/background.png'
/** Hide the phone's own splash screen after this many ms, whatever else happens. */
const LONGEST_SPLASH = 15_000

/**
 * States of the drawn picture. "init": its halves are out of sight at the sides. "startup": they slide in. "active":
 * they are in place; for members from the start. "leaving": they slide out.
 */
type Status = 'init' | 'startup' | 'active' | 'leaving'

/** The start screen: sends members on to their teams, and prepares the app for visitors. */
export function SplashCtrl() {
  const settings = useSettingsService()
  const splash = useSplashScreenService()
  const status = ref<Status>()
  /** The year of the season that visitors can sign up for, or false. */
  const isRegistration = ref<string | number | false>(false)
  /** Members only pass through, so draw nothing for them. */
  const isPassing = ref(useLoginService().isLoggedIn())
  /** Nobody is signed in: show the buttons to sign in or up. */
  const isVisitor = ref(false)

  const isInView = useInView()
  let waiting = false
  /** Services for visitors haven't started, since there was no connection. */
  let isCutOff = false
  let safety: ReturnType<typeof setTimeout> | undefined

  onScreen({
    entering() {
      if (status.value === 'leaving') status.value = 'active'
      if (splash.isShown()) safety = setTimeout(reveal, LONGEST_SPLASH)
    },
    shown() {
      waiting = !settings.started
      if (!waiting) void route()
      fitBars()
    },
    leaving() {
      clearTimeout(safety)
      if (status.value !== 'active') status.value = 'leaving'
      setTimeout(fitBars, 50)
    },
  })
  // After a sign-out the member's screens are still in the history. Don't go back to them.
  onBackButton(backPriority.screen, (next) => {
    const { exit } = bridge()
    if (exit) exit()
    else next()
  })
  listen('app:started', () => {
    if (waiting && isInView()) void route()
    waiting = false
  })
  listen('event:game', () => (isRegistration.value = openSeason()))
  listen('app:online', async () => {
    if (!isCutOff) return
    isCutOff = false
    if (!(await waitForMember())) (await import('./visitorServices')).startConnected()
  })

  async function route(): Promise<void> {
    useDisplayModeService().init()
    if (await applyUpdate()) return
    if (useRedirectService().isActive()) return pass()
    if (useLoginService().isLoggedIn() || (await restoreMember())) sendOn()
    else if (isInView()) startApp()
  }

  function sendOn(): void {
    pass()
    const redirect = useRedirectService()
    // The member may have opened another address meanwhile.
    if (!redirect.isActive() && !/^#\/[^?]/.test(location.hash)) redirect.goOn()
  }

  function pass(): void {
    status.value = 'active'
    isVisitor.value = false
  }

  /** Returns true when the app is about to restart with new page content. */
  async function applyUpdate(): Promise<boolean> {
    const updates = useUpdateService()
    if (!updates.hasPending()) return false
    status.value = 'active'
    return updates.apply().catch((reason) => {
      log.warn('Update not applied:', reason)
      return false
    })
  }

  async function restoreMember(): Promise<boolean> {
    if (!settings.online) return false
    if (!settings.isTokenKnown()) await settings.findToken()
    if (!settings.get('authid')) return false
    try {
      if (await useLoginService().restore()) return isInView()
      log.info('Member credentials not restored.')
    } catch (reason) {
      log.warn('Member credentials not restored:', reason)
    }
    return false
  }

  function startApp(): void {
    status.value = status.value ? 'active' : 'init'
    isVisitor.value = true
    isPassing.value = false
    isRegistration.value = openSeason()
    revealWhenDrawn()
    void startServices()
    // Without an answer from the game, nobody knows yet whether this is a member.
    void waitForMember().then((member) => member && isInView() && sendOn())
    const { url, name } = useGameService().getDetails()
    if (url) useAnalyticsService().trackView({ location: `${url}/`, title: name || settings.appname })
  }

  function revealWhenDrawn(): void {
    if (!splash.isShown()) return void reveal()
    const picture = new Image()
    picture.onload = picture.onerror = reveal
    picture.src = BACKGROUND
  }

  async function reveal(): Promise<void> {
    clearTimeout(safety)
    await splash.hide()
    if (!status.value || status.value === 'init') status.value = 'startup'
  }

  async function startServices(): Promise<void> {
    // Load this code late, so that the picture appears at once.
    const { startConnected, continueUpdate } = await loadWhenOnline(() => import('./visitorServices'))
    if (settings.online) {
      void checkStorage()
      startConnected()
    } else {
      isCutOff = true
      void reportNoConnection()
    }
    continueUpdate()
    prefetch('auth', 'auth.login')
  }

  return { status, online: computed(() => settings.online), isRegistration, isVisitor, isPassing }
}

/** Colors the phone's bars to match the start screen, or the app once the start screen has gone. */
function fitBars(): void {
  const mode = useDisplayModeService().getTheme()
  if (mode) colorBars(mode)
}
