/*
 * Gathers facts about the app, the phone, the store and the member's place, and keeps each group
 * in a ref of its own. Entering the screen starts all the readings without waiting for any, so
 * that a slow one doesn't hold up the rest. Later events renew single groups: a start or a change
 * of theme reads the facts again, and a payment event the products. Anybody who isn't allowed here
 * is sent to the settings before entering reads a group.
 */
import { getPlatforms } from '@ionic/vue'
import { reactive, ref, shallowRef } from 'vue'
import { useRouter } from 'vue-router'
import { useDateService } from '@/app/clock/DateService'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { masked } from '@/app/masking'
import { onScreen } from '@/app/screen'
import { useSettingsService } from '@/app/settings/SettingsService'
import { bridge } from '@/bridge'
import { useGameService } from '@/components/game/GameService'
import { useCampaignTrackingService } from '@/components/general/CampaignTrackingService'
import { useLocationService } from '@/components/general/LocationService'
import { isStaff } from '@/components/login/isStaff'
import { useMember } from '@/components/member/useMember'
import { useRateAppService } from '@/components/notify/RateAppService'
import { PaymentConstants } from '@/components/payment/PaymentConstants'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import { productList, type Listed } from '@/components/payment/stores/productList'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'

const log = logger('DiagnosticsCtrl')

type Facts = Record<string, unknown>

/** Facts about the app and the phone, for staff. */
export function DiagnosticsCtrl() {
  const router = useRouter()
  const settings = useSettingsService()
  const payment = usePaymentService()
  const { teams } = useMember()

  // ------------------------------------------------------------- app and phone

  const config = shallowRef<Facts>({})
  const fields = shallowRef<Facts>({})
  const device = shallowRef<Facts>({})
  const installation = shallowRef<Facts>({})

  // Puts new objects into the refs each time, because a shallowRef doesn't notice changes inside
  // the object it holds. Settings are masked before they reach the screen.
  function readFacts(): void {
    config.value = masked({ ...settings.config }) as Facts
    // Keeps plain values whose names begin with a letter, so `debug` stays, while a name such as
    // `$id` and all functions drop out. `config` has a group of its own.
    const plain = Object.entries(settings).filter(
      ([name, value]) => /^[a-z]/i.test(name) && name !== 'config' && typeof value !== 'function',
    )
    fields.value = masked(Object.fromEntries(plain)) as Facts
    device.value = deviceFacts(settings.started)
  }
  async function readInstallation(): Promise<void> {
    const { installation: read, platform } = bridge()
    // A bridge without `installation`, or one whose reading fails, leaves `facts` undefined.
    // Spreading that adds nothing, so the installer is still shown if the platform names one.
    const facts = await read?.().catch((reason) => log.warn('No facts of the installation:', reason))
    installation.value = { ...facts, ...(platform.installer && { installer: platform.installer }) }
  }
  listen('app:started', readFacts)
  listen('app:theme', readFacts)

  // ------------------------------------------------------------- the clock

  const today = shallowRef(useDateService().now())
  let clock: ReturnType<typeof setInterval> | undefined
  // True from entering to leaving. Without it, an `app:active` event would start the clock while
  // another screen is shown.
  let isSeen = false

  // Clears the former interval first, because entering and `app:active` can both call this and two
  // clocks must not run at once. The time is renewed once even if the clock then stays stopped.
  function startClock(): void {
    clearInterval(clock)
    const tick = () => (today.value = useDateService().now())
    tick()
    if (isSeen && !settings.paused) clock = setInterval(tick, 1000)
  }
  listen('app:active', startClock)
  listen('app:paused', () => clearInterval(clock))

  // ------------------------------------------------------------- place and advertising

  const place = shallowRef<Facts>()
  const tracking = shallowRef<Facts>()

  async function findPlace(force: boolean): Promise<void> {
    const service = useLocationService()
    const found = await service.checkLocation(force)
    place.value = found ? service.getGeodata() : undefined
  }

  async function findCampaign(force: boolean): Promise<void> {
    const service = useCampaignTrackingService()
    if (force) service.reset()
    tracking.value = (await service.init()) ? service.getDetails() : undefined
  }

  // Never rejects, so a refresh goes on to read the facts whatever happens here. A search that
  // finds nothing empties its group, while one that fails keeps what was found before.
  async function findPlaceAndCampaign(force = false): Promise<void> {
    const results = await Promise.allSettled([findPlace(force), findCampaign(force)])
    for (const result of results) if (result.status === 'rejected') log.warn('Not found:', result.reason)
  }

  // ------------------------------------------------------------- products

  const store = reactive({ isReady: false, ways: [] as string[] })
  const products = ref<Listed[]>([])

  // Does nothing more until payments are initialized; the next payment event tries again. The list
  // can be filled twice: at once with what the game's details hold, then with the upgrades of the
  // member's first team if the details have none.
  async function readProducts(): Promise<void> {
    store.isReady = payment.isInitialized()
    if (!store.isReady) return
    store.ways = payment.getAvailable()
    const { registration } = useGameService().getDetails()
    // True for the default way alone. As soon as a second way is available, this is false.
    const hasOwnPrices = store.ways.length === 1 && store.ways[0] === PaymentConstants.DEFAULT
    // Called without a value, it takes the upgrades from the game's details; `then` passes in the
    // loaded packages instead.
    const show = (upgrades = registration?.upgrades) =>
      void (products.value = productList(payment.getProducts(false), {
        registration,
        upgrades,
        hasOwnPrices,
      }))
    show()
    const team = teams.value[0]
    if (registration?.upgrades || !team) return
    await useGameService()
      .getUpgradePackages(team)
      .then(show, (reason) => log.warn('No upgrades:', reason))
  }
  listen('event:payment', () => void readProducts())

  // ------------------------------------------------------------- each time the screen is entered

  const isAllowed = () => settings.debug && isStaff()

  onScreen({
    entering() {
      if (!isAllowed()) return void router.replace('/member/settings')
      // Has to come before `startClock`, which would otherwise show the time once and not keep it
      // running.
      isSeen = true
      readFacts()
      void readInstallation()
      startClock()
      void readProducts()
      void findPlaceAndCampaign()
    },
    shown() {
      const { url } = useGameService().getDetails()
      if (!url || !isAllowed()) return
      // The leading slash goes and the next one becomes a hyphen: `/football/2023` gives
      // `/mobile/updates/football-2023/diagnostics`.
      const location = `/mobile/updates/${url.replace(/^\//, '').replace('/', '-')}/diagnostics`
      useAnalyticsService().trackView({ location, title: settings.appname })
    },
    leaving() {
      isSeen = false
      clearInterval(clock)
    },
  })

  async function doRefresh(): Promise<void> {
    useRateAppService().reset()
    await findPlaceAndCampaign(true)
    readFacts()
  }

  return {
    isAllowed,
    config,
    fields,
    device,
    installation,
    today,
    place,
    tracking,
    store,
    products,
    /**
     * The page where members can review this app in its store. Unknown until the app has prepared to ask for a
     * rating.
     */
    reviewPage: () => useRateAppService().config.stores?.[settings.source],
    source: settings.source,
    openOutside: (address: string) => bridge().systemBrowser?.openOutside(address),
    doRefresh,
  }
}

/**
 * Takes out the platform fields that appear under another name, and the installer, which belongs
 * to the installation. The order of the keys counts: `others` can replace the facts written above
 * it, but not those below. The screen is full when the window is at least as high as it: 800 of
 * 800 is, 776 of 800 isn't.
 */
function deviceFacts(ready: boolean): Facts {
  const { name: platform, deviceName, bridgeVersion, native, installer: _, ...others } = bridge().platform
  const { userAgent } = navigator
  const platforms = getPlatforms()
  return {
    ready,
    isFullScreen: innerHeight >= screen.height,
    platforms: platforms.join(', ') || 'none',
    name: deviceName,
    bridge: bridgeVersion,
    platform,
    ...others,
    isWebView: native,
    isIPad: platforms.includes('ipad'),
    isIOS: platforms.includes('ios'),
    isAndroid: platforms.includes('android'),
    isWindowsPhone: /Windows Phone/i.test(userAgent),
    userAgent,
    body: document.body.className,
  }
}
