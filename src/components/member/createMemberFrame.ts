import { computed, onScopeDispose, reactive, ref } from 'vue'
import { useRouter } from 'vue-router'
import { DAY, MINUTE } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import { listen } from '@/app/events'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { openSeason } from '@/components/game/openSeason'
import { tell } from '@/components/layout/popup'
import { useRedirectService } from '@/components/layout/RedirectService'
import { useLoginService, type Team } from '@/components/login/LoginService'
import { entersFree, teamLimits } from '@/components/login/teamLimits'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import { pageKey } from './pageKey'
import { useNewsCheck } from './useNewsCheck'

/**
 * The member, their teams, and what the calendar allows now. Teams are the sign-in service's own records, so a change
 * from any reply shows everywhere.
 */
export function createMemberFrame() {
  const router = useRouter()
  const settings = useSettingsService()
  const game = useGameService()
  const login = useLoginService()
  const payment = usePaymentService()

  const member = computed(() => login.getMember())
  const teams = computed<Team[]>(() => member.value?.teams ?? [])
  /** The selected team. */
  const team = computed(() => login.getSelectedTeam())
  /** Access codes of the member's teams, by team id. */
  const mycodes = computed(() =>
    Object.fromEntries(teams.value.flatMap(({ id, code }) => (code ? [[String(id), code]] : []))),
  )
  /** The member's team in each league, by league id. */
  const myleagues = computed(() =>
    Object.fromEntries(teams.value.flatMap(({ id, leagueid }) => (leagueid ? [[String(leagueid), id]] : []))),
  )
  const limits = computed(() => teamLimits(game.getDetails().options))
  const location = computed(() => pageKey(router.currentRoute.value.meta.state))

  const config = reactive({
    platform: computed(() => settings.source),
    online: computed(() => settings.online),
    isLoggedIn: computed(() => !!member.value),
    /** An app store's reviewer is signed in. */
    isReviewer: computed(() => !!member.value && login.isReviewer()),
    ...readCalendar(),
  })

  /**
   * Which parts of the game are open now. This depends on the clock, so it is read again on every change of screen.
   */
  function readCalendar() {
    const period = game.getCurrent()
    const isTrading = game.isTrading()
    const mayAdd = !limits.value.teams || teams.value.length < limits.value.teams
    const season = mayAdd && openSeason()
    const { packages } = game.getDetails().registration ?? {}
    const isFreeRegistration = entersFree(season ? packages : [], limits.value.basic, member.value)
    return {
      /** The current week, or false before the season. */
      period,
      isTrading,
      isScoring: game.isScoring(),
      /** The year of the season for which the member may add a team, or false. */
      isRegistration: !isFreeRegistration && login.isReviewer() ? false : season,
      isUpgrade: game.isUpgrade(),
      /** The member picks a new team's golfers first and names the team afterwards. */
      isChangeTeam: season && !period ? game.isChangeTeam() === true : !!isTrading,
      isFreeRegistration,
      /** How the member can pay here: the name of the phone's store, true for other ways, false for none. */
      usePayment: payment.isAvailable(),
    }
  }

  let timer: ReturnType<typeof setTimeout> | undefined

  /** Also runs by timer, since the calendar can change while a member stays on one screen. */
  function refresh(): void {
    Object.assign(config, readCalendar())
    const { registration, upgrade, trading, next, scoring, upcoming } = game.getDetails()
    const wait = useDateService().next([registration, upgrade, trading, next, scoring, upcoming])
    clearTimeout(timer)
    // A window is still open in its last second, so wait a second longer.
    if (wait) timer = setTimeout(calendarChanged, Math.min(wait + 1000, DAY))
  }

  /**
   * When a period begins or ends, points and records change, too. Ask for them a minute later, when the server has
   * them.
   */
  function calendarChanged(): void {
    refresh()
    newsCheck.planNewsCheck(MINUTE)
  }
  onScopeDispose(() => clearTimeout(timer))

  /** Opens the start screen, which restores the sign-in or offers one. */
  function leave(): void {
    const { fullPath } = router.currentRoute.value
    if (!fullPath.startsWith('/member/')) return
    if (settings.get('authid') || !settings.isTokenKnown()) useRedirectService().keep(fullPath)
    void router.replace('/')
  }

  /** Keeps the name of the last selected team, in case that team has gone. */
  const teamName = computed<string>((before) => team.value?.name ?? before ?? '')

  /** Deselects a team that the member no longer has. */
  function checkTeams(): void {
    if (!member.value) return leave()
    const selected = settings.get<Team['id']>('teamid')
    if (selected && !team.value) {
      if (settings.debug) {
        void tell('Team Not Found', `"${teamName.value}" (#${selected}) is no longer available?`)
      }
      login.setTeam(false, false)
    }
    refresh()
  }

  /** Selects a team, or none. Returns true if that changes the selection. */
  function setTeamId(id: Team['id'] | false): boolean {
    const former = team.value?.id
    return login.setTeam(id)?.id !== former
  }

  const newsCheck = useNewsCheck({ location, checkTeams, leave })

  listen('event:login', checkTeams)
  listen('event:game', refresh)
  listen('event:payment', refresh)
  listen('event:logout', refresh)
  listen('app:active', refresh)

  return {
    member,
    team,
    teams,
    mycodes,
    myleagues,
    teamLimit: computed(() => limits.value.teams),
    basicLimit: computed(() => limits.value.basic),
    config,
    /** An app store's reviewer gets no offers, unless that store sells in this app. */
    isReviewing: computed(() => config.isReviewer && config.usePayment !== config.platform),
    canAddTeam: computed(
      () => !!config.isRegistration && config.online && !!(config.usePayment || config.isFreeRegistration),
    ),
    /** Where the member signs up another team. */
    newTeamAddress: computed(() => `/member/reg/newteam${config.isChangeTeam ? '' : '/form'}`),
    location,
    /** Whether a swipe opens the side menu. Turned off where something else scrolls sideways. */
    toggledrag: ref(true),
    refresh,
    leave,
    checkTeams,
    setTeamId,
    ...newsCheck,
  }
}

export type MemberFrame = ReturnType<typeof createMemberFrame>
