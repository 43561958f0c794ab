import { computed, onScopeDispose, provide, ref, watch } from 'vue'
import { useRouter } from 'vue-router'
import { earlierAddress, onBackButton, openAsRoot, useGoUp } from '@/app/back'
import { loadWhenOnline } from '@/app/loadWhenOnline'
import { logger } from '@/app/logger'
import { sameId } from '@/app/readers'
import { onScreen } from '@/app/screen'
import { bridge } from '@/bridge'
import { useDisplayModeService } from '@/components/layout/DisplayModeService'
import { sideMenuKey } from '@/components/layout/sideMenu'
import { useSplashScreenService } from '@/components/layout/SplashScreenService'
import { confirmSignOut } from '@/components/login/confirmSignOut'
import { useLoginService } from '@/components/login/LoginService'
import { teamHome } from '@/components/login/teamHome'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import { createMemberFrame } from './createMemberFrame'
import { memberKey } from './useMember'

const log = logger('MemberCtrl')

const HOME = '/member/teams'

/** The frame around every signed-in screen, with the side menu. */
export function MemberCtrl() {
  const router = useRouter()
  const goUp = useGoUp()
  const login = useLoginService()
  const frame = createMemberFrame()
  const { team, teams, config, location } = frame
  provide(memberKey, frame)

  /** If nobody is signed in, the start screen opens in place of the member's screens. */
  const isMember = login.isLoggedIn()

  // ------------------------------------------------------------- each screen inside the frame

  function enter(): void {
    useDisplayModeService().init()
    frame.toggledrag.value = true
    const splash = useSplashScreenService()
    if (splash.isShown()) setTimeout(() => splash.hide(), 250)
    if (!login.isLoggedIn()) return frame.leave()
    frame.refresh()
    log.debug('Open now:', config)
    startPayment()
    void frame.startNewsCheck(true)
  }

  function startPayment(): void {
    const payment = usePaymentService()
    if (payment.isInitialized()) return
    payment.init().then(frame.refresh, (reason) => log.debug('[INIT] Payment:', reason))
  }

  watch(
    () => router.currentRoute.value.path,
    (path) => path.startsWith('/member/') && enter(),
    { immediate: true },
  )

  /**
   * Sends changes of league messages that were made offline before the app was closed, even if the member doesn't open
   * the team.
   */
  async function sendMessageChanges(): Promise<void> {
    const load = () => import('@/components/team/messages/MessagesService')
    const { useMessagesService } = await loadWhenOnline(load)
    await useMessagesService().queue()
  }
  onScreen({ shown: () => void sendMessageChanges() })

  // ------------------------------------------------------------- the side menu

  const menuOpened = ref(false)
  const openMenu = () => void (menuOpened.value = !menuOpened.value)
  provide(sideMenuKey, { toggle: openMenu })
  followMenuButton(openMenu)
  // Close the menu when another screen opens, for example after a tapped push message. Do it before the screen is
  // there: the member may open the menu meanwhile, and then it stays open.
  onScopeDispose(router.beforeEach((to, from) => void (to.path !== from.path && (menuOpened.value = false))))

  const teamEntries = computed(() =>
    teams.value.map((one) => ({
      team: one,
      address: teamHome(one, config),
      isSelected: location.value === 'roster' && sameId(one.id, team.value?.id),
    })),
  )

  /**
   * Opens a screen from the menu. Don't select its team here: the current screen may ask whether to leave, and the
   * member may stay.
   */
  function open(address: string): void {
    menuOpened.value = false
    void openAsRoot(router, address)
  }

  async function logout(): Promise<void> {
    menuOpened.value = false
    if (login.isLoggedIn()) {
      if (!(await confirmSignOut())) return
      await login.leave()
    }
    frame.leave()
  }

  // ------------------------------------------------------------- the phone's back button

  // Back from any screen leads to My Teams before it leaves the app, and never to the sign-in.
  onBackButton(BACK, (next) => {
    if (router.currentRoute.value.path === HOME) bridge().exit?.()
    else if (earlierAddress()?.startsWith('/member/')) next()
    else goUp(HOME)
  })

  return {
    ...frame,
    isMember,
    menuOpened,
    teamEntries,
    aboutAddress: isSlowPhone() ? '/member/game/about' : '/member/about',
    home: HOME,
    open,
    logout,
  }
}

/** Priority for the phone's back button: after the screens' own handlers, before the app's default. */
const BACK = 10

/** Old Android phones can't swipe through pages smoothly. */
function isSlowPhone(): boolean {
  const { name, version } = bridge().platform
  return name === 'android' && parseFloat(version) < 8
}

/** Some Android phones have a menu key. */
function followMenuButton(press: () => void): void {
  if (bridge().platform.name !== 'android') return
  const listener = ({ key }: KeyboardEvent) => key === 'ContextMenu' && press()
  document.addEventListener('keydown', listener)
  onScopeDispose(() => document.removeEventListener('keydown', listener))
}
