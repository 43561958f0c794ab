import { computed, ref } from 'vue'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { prefetch } from '@/app/router'
import { onScreen } from '@/app/screen'
import { useSettingsService } from '@/app/settings/SettingsService'
import { whenever } from '@/app/whenever'
import { useGameService } from '@/components/game/GameService'
import { openSeason } from '@/components/game/openSeason'
import { colorBars } from '@/components/layout/displayModes'
import { useDisplayModeService } from '@/components/layout/DisplayModeService'
import { useRedirectService } from '@/components/layout/RedirectService'
import { useSplashScreenService } from '@/components/layout/SplashScreenService'
import { useLoginService } from '@/components/login/LoginService'
import { useUpdateService } from '@/components/notify/UpdateService'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { checkStorage, reportNoConnection } from './deviceChecks'

const log = logger('SplashCtrl')

const BACKGROUND = 'img/background.png'
/** The phone's own splash never stays longer, whatever the picture or the sign-in does. */
const LONGEST_SPLASH = 15_000

/**
 * "init": the picture's halves wait at the sides. "startup": they slide in. "active": they stand, as for
 * members on their way through. "leaving": they slide out.
 */
type Status = 'init' | 'startup' | 'active' | 'leaving'

/** The first screen: sends members on to their teams and makes the app ready for visitors. */
export function SplashCtrl() {
  const settings = useSettingsService()
  const splash = useSplashScreenService()
  const status = ref<Status>()
  /** Year of the season that visitors can sign up for. */
  const isRegistration = ref<string | number | false>(false)
  /** Members only pass through: nothing is drawn for them. */
  const isPassing = ref(useLoginService().isLoggedIn())
  /** Somebody without a sign-in is here to stay: show where to go. */
  const isVisitor = ref(false)

  let visible = false
  let waiting = false
  /** The visitor's services wait for a connection. */
  let isCutOff = false
  let safety: ReturnType<typeof setTimeout> | undefined

  onScreen({
    entering() {
      visible = true
      if (status.value === 'leaving') status.value = 'active'
      if (splash.isShown()) safety = setTimeout(reveal, LONGEST_SPLASH)
    },
    shown() {
      waiting = !settings.started
      if (!waiting) void route()
      fitBars()
    },
    leaving() {
      visible = false
      clearTimeout(safety)
      if (status.value !== 'active') status.value = 'leaving'
      setTimeout(fitBars, 50)
    },
  })
  listen('app:started', () => {
    if (waiting && visible) void route()
    waiting = false
  })
  listen('event:game', () => (isRegistration.value = openSeason()))
  listen('app:online', async () => {
    if (!isCutOff) return
    isCutOff = false
    if (visible && (await restoreMember())) sendOn()
    else (await import('./visitorServices')).startConnected()
  })

  async function route(): Promise<void> {
    useDisplayModeService().init()
    if (await applyUpdate()) return
    if (useRedirectService().isActive()) return pass()
    if (useLoginService().isLoggedIn() || (await restoreMember())) sendOn()
    else if (visible) startApp()
  }

  function sendOn(): void {
    pass()
    // Another address may have been opened meanwhile.
    if (!/^#\/[^?]/.test(location.hash)) useRedirectService().go('/member/teams')
  }

  function pass(): void {
    status.value = 'active'
    isVisitor.value = false
  }

  /** True when the app is about to begin anew on other pages. */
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
    if (!settings.online || !settings.get('authid')) return false
    try {
      if (await useLoginService().restore()) return visible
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
    // Fetched now: the first picture doesn't wait for them.
    const { startConnected, startOthers } = await whenever(() => import('./visitorServices'))
    if (settings.online) {
      void checkStorage()
      startConnected()
    } else {
      isCutOff = true
      void reportNoConnection()
    }
    startOthers()
    prefetch('auth', 'auth.login')
  }

  return { status, online: computed(() => settings.online), isRegistration, isVisitor, isPassing }
}

/** The phone's bars go on in the colours of the picture's sky and ground, and of the app afterwards. */
function fitBars(): void {
  const mode = useDisplayModeService().getTheme()
  if (mode) colorBars(mode)
}
