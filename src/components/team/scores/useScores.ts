import { computed, reactive, ref } from 'vue'
import { listen } from '@/app/events'
import { useLiveLoop } from '@/app/liveLoop'
import { logger } from '@/app/logger'
import { sameId, says } from '@/app/readers'
import { Outdated } from '@/app/request'
import { onScreen } from '@/app/screen'
import { direction } from '@/app/transitions'
import { $flash } from '@/components/flash'
import { useGameService } from '@/components/game/GameService'
import { useReportService } from '@/components/game/ReportService'
import { nextReload } from '@/components/live/reload'
import { isActive, isBasic, seesLiveScores } from '@/components/login/access'
import { useLoginService } from '@/components/login/LoginService'
import { useSettingsService } from '@/components/settings/SettingsService'
import { useStandingsService } from '@/components/team/standings/StandingsService'
import { useTradeService } from '@/components/team/trade/TradeService'
import { useTeam } from '@/components/team/useTeam'
import { useBoxscoreService } from './BoxscoreService'
import { useLiveScores } from './liveScores'
import { liveStatus } from './liveStatus'
import { useScoreNotices } from './scoreNotices'
import { useMatchup, type Question } from './useMatchup'

const log = logger('BoxscoreCtrl')

type Id = number | string

/** What the address of the screen names. */
interface Address {
  /** 0: the period follows the calendar. */
  week: number
  other?: Id
  /** Something was just bought: no word of what else there is to buy. */
  isConfirmation?: boolean
}

/** Why there is no matchup. */
export type Trouble = 'connection' | 'access' | 'failure'

const isNotBasic: typeof isActive = (team) => !isBasic(team)

/** The scores that belong on a screen: loaded when they are due, live between. */
export function useScores(address: Address) {
  const settings = useSettingsService()
  const game = useGameService()
  const boxscores = useBoxscoreService()
  const { team, teamId } = useTeam()
  const notices = useScoreNotices()
  const matchup = useMatchup()
  const { shown } = matchup
  const live = useLiveScores(matchup, () => isInView)
  const calendar = reactive({ current: game.getCurrent(), isScored: false })
  const trouble = ref<Trouble>()

  let isInView = false
  // Before the loop's own signals: its first pass counts on it.
  onScreen({ entering: () => (isInView = true), leaving: () => (isInView = false) })
  const loop = useLiveLoop({
    pass,
    wait,
    allowed: () => !!team.value?.code && useLoginService().isLoggedIn(),
    keepsAwake: true,
    exhausted: tellBattery,
  })

  // ------------------------------------------------------------- what belongs here now

  /** Does the team's access code allow it, and that of another of the member's teams whose matchup is shown? */
  function may(rule: typeof isActive, other = shown.other): boolean {
    const own = other && useLoginService().getTeam(other)
    return rule(team.value) && (!own || !own.code || rule(own))
  }

  const isScored = (week: number) => !!week && !!game.isScoring(week)
  const canFollow = () =>
    isInView && settings.hasLive && isScored(shown.week) && shown.week === wantedWeek() && may(seesLiveScores)

  /** 0 before there is a period for this team, and for one that sees no scores at all. */
  function wantedWeek(): number {
    const current = game.getCurrent()
    if (!current || !isActive(team.value)) return 0
    return address.week || (may(isNotBasic) ? current : game.hasStarted()) || 0
  }

  function readCalendar(): void {
    calendar.current = game.getCurrent()
    calendar.isScored = isScored(shown.week)
  }

  // ------------------------------------------------------------- one look after the other

  /** The member's wish goes before what is due. */
  let wish: Question | undefined
  let loading = Promise.resolve(false)
  /** The team may not see it: that is said once at each visit. */
  let isRefused = false
  /** When the server makes its reports anew, on the device's clock. */
  let reportsAt = Infinity

  /** True once it is on the screen. */
  function ask(question: Question): Promise<boolean> {
    wish = question
    void loop.run()
    return loading
  }

  async function pass(entered: boolean, goesOn: () => boolean): Promise<boolean> {
    const question = wish ?? (entered ? questionAtEntry() : undefined) ?? questionDue()
    const isWish = !!wish
    wish = undefined
    readCalendar()
    if (question) loading = load(question, isWish)
    // Without a connection one request is enough.
    const force = () => !!question?.force && settings.online
    // An earlier pass may have begun it.
    if (shown.isLoading) {
      const isLoaded = await loading
      if (!goesOn()) return false
      if (isLoaded) void loadAround(force())
    }
    if (canFollow() && shown.isKnown) return live.look(force())
    live.rest()
    return false
  }

  async function wait(isChanged = false, calm: number): Promise<number | undefined> {
    if (!shown.isKnown) return undefined
    const reload = nextReload(situation(calm))?.after ?? Infinity
    const look = canFollow() ? await live.untilLook(isChanged, reportsAt - Date.now(), calm) : Infinity
    const next = Math.min(reload, look)
    return next < Infinity ? next : undefined
  }

  const situation = (calm = 1) => ({
    week: shown.week,
    wanted: wantedWeek(),
    isFixed: address.week > 0,
    isNewPeriod: calendar.current !== game.getCurrent(),
    isScored: isScored(shown.week),
    seesLive: may(seesLiveScores),
    isUnfit: live.isUnfit(),
    isExpired: boxscores.hasExpired(shown.week, shown.other),
    since: matchup.since(),
    reports: reportsAt - Date.now(),
    calm,
  })

  function questionDue(): Question | undefined {
    const question = { week: wantedWeek(), other: shown.other }
    if (!shown.isKnown) return isRefused ? undefined : question
    const reload = nextReload(situation())
    return reload && reload.after <= 0 ? { ...question, force: reload.force } : undefined
  }

  let weekAtEntry: number | undefined

  /** Nothing while the matchup is as it should be. */
  function questionAtEntry(): Question | undefined {
    const week = wantedWeek()
    // One step back from a golfer leads to the matchup where he was found; the tab opens on one's own.
    const other = direction() === 'back' ? shown.other : address.other
    if (week !== weekAtEntry || String(other ?? '') !== String(shown.other ?? '')) {
      matchup.drop()
      Object.assign(shown, { week, other })
      weekAtEntry = week
      if (!address.week && week < (game.getCurrent() || 0)) notices.tellLater()
    }
    const isNew = calendar.current !== game.getCurrent() || hasTraded()
    const isDue = !shown.isKnown || isNew || boxscores.hasExpired(shown.week, other)
    return isDue ? { week, other } : undefined
  }

  /** Another golfer plays for the team than the matchup shows. */
  function hasTraded(): boolean {
    const { id, roster } = useTradeService().team
    const own = shown.teams.find((team) => sameId(team.id, teamId))
    if (!own || !sameId(id, teamId) || game.isFlexTrading() !== shown.week) return false
    return roster.some(({ id, original }) => {
      const scored = own.roster?.find((slot) => sameId(slot.id, id))?.player
      return String((original && original.id) || '') !== String(scored?.id ?? '')
    })
  }

  // ------------------------------------------------------------- loading

  async function load(question: Question, isWish: boolean): Promise<boolean> {
    const { week, other } = question
    const isTooSoon = !may(isNotBasic, other) && (week ? isScored(week) : !!game.isScoring())
    isRefused = !may(isActive, other) || isTooSoon
    if (isRefused) {
      matchup.drop()
      // Before a team's first scores there is nothing to be denied.
      if (!isTooSoon || week) notices.tellDenied()
      return false
    }
    try {
      await matchup.load(question)
    } catch (reason) {
      if (!(reason instanceof Outdated)) fail(reason, isWish)
      return false
    }
    trouble.value = undefined
    reportsAt = Date.now() + (useReportService().getExpiration() ?? Infinity)
    readCalendar()
    if (!address.isConfirmation) notices.tellAccess(team.value, calendar.isScored)
    return true
  }

  /** What is on the screen stays there. */
  function fail(reason: unknown, isWish: boolean): void {
    log.warn('No scores:', reason)
    const text = String(reason)
    if (shown.isKnown) {
      if (isWish) $flash.error(reason)
    } else if (!settings.online || says(text, ['network connection'])) trouble.value = 'connection'
    else if (!says(text, ['access denied', 'permission denied'])) trouble.value = 'failure'
    else if (may(seesLiveScores)) trouble.value = 'access'
    else notices.tellRefused(team.value)
  }

  /** What belongs to the period and may come later: its tournaments, and how the teams stand. */
  async function loadAround(force: boolean): Promise<void> {
    const { week } = shown
    if (!week) return
    const version = matchup.version()
    const [, report] = await Promise.allSettled([
      may(seesLiveScores) && live.schedule.load(week, force),
      useStandingsService().getStandings(week, force),
    ])
    if (report.status === 'rejected') log.warn('No standings:', report.reason)
    else if (version === matchup.version()) matchup.addRecords(report.value.standings?.teams ?? [])
  }

  // ------------------------------------------------------------- what happens around

  function tellBattery(): void {
    if (may(seesLiveScores)) $flash.info('Battery low. Pull down to refresh.')
  }
  listen('battery:ok', () => $flash())

  /** A golfer who comes in while the period is played brings his points along. */
  listen('event:updateRoster', () => {
    const period = game.isFlexTrading()
    if (period && period === shown.week && !shown.other && !shown.isLoading) {
      void ask({ week: shown.week, force: true })
    }
  })

  /** For staff in debug mode. */
  const status = computed(() => {
    if (!settings.debug) return undefined
    const { paused, online, battery } = settings
    const own = shown.other && useLoginService().getTeam(shown.other)
    return liveStatus({
      waiting: loop.waiting.value,
      paused,
      online,
      battery,
      week: shown.week,
      isScored: calendar.isScored,
      codes: [team.value?.code, own && own.code].filter((code) => !!code) as string[],
      mayFollow: may(seesLiveScores),
    })
  })

  return {
    shown,
    liveStatus: status,
    calendar,
    trouble,
    tournaments: live.tournaments,
    isSilent: live.isSilent,
    schedule: live.schedule,
    refresh: () => ask({ week: shown.week, other: shown.other, force: true }),
    /** The matchup of another team of the league, or of one's own, in place of the one shown. */
    view: (id: Id) => ask({ week: shown.week, other: sameId(id, teamId) ? undefined : id }),
  }
}
