import { computed, onScopeDispose, reactive, ref } from 'vue'
import { useRouter } from 'vue-router'
import { DAY } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import { listen } from '@/app/events'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { openSeason } from '@/components/game/openSeason'
import { tell } from '@/components/layout/popup'
import { useLoginService, type Team } from '@/components/login/LoginService'
import { entersFree, teamLimits } from '@/components/login/teamLimits'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import { pageKey } from './pageKey'
import { useNewsCheck } from './useNewsCheck'

/**
 * The member, the teams and what the calendar allows them now. Teams are the records of the sign-in
 * service: what any reply tells of them shows everywhere at once.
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
  const team = computed(() => login.getTeam())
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
    /** The account of an app store that looks the app over. */
    isReviewer: computed(() => !!member.value && login.isReviewer()),
    ...readCalendar(),
  })

  /** What is open now. The answers change with the clock, so they are read at every move. */
  function readCalendar() {
    const period = game.getCurrent()
    const isTrading = game.isTrading()
    const mayAdd = !limits.value.teams || teams.value.length < limits.value.teams
    const season = mayAdd && openSeason()
    const { packages } = game.getDetails().registration ?? {}
    const isFreeRegistration = entersFree(season ? packages : [], limits.value.basic, member.value)
    return {
      /** The current week; false before the season. */
      period,
      isTrading,
      isScoring: game.isScoring(),
      /** The member may add a team: the season's year. */
      isRegistration: !isFreeRegistration && login.isReviewer() ? false : season,
      isUpgrade: game.isUpgrade(),
      /** A new team picks its golfers first, and its name then. */
      isChangeTeam: season && !period ? game.isChangeTeam() === true : !!isTrading,
      isFreeRegistration,
      /** There is a way to pay; the store's name when it is that of the app's own store. */
      usePayment: payment.isAvailable(),
    }
  }

  let turn: ReturnType<typeof setTimeout> | undefined

  /** Windows open and close while a member stays on one screen, too. */
  function refresh(): void {
    Object.assign(config, readCalendar())
    const { registration, upgrade, trading, next, scoring, upcoming } = game.getDetails()
    const wait = useDateService().next([registration, upgrade, trading, next, scoring, upcoming])
    clearTimeout(turn)
    // The last second still counts.
    if (wait) turn = setTimeout(refresh, Math.min(wait + 1000, DAY))
  }
  onScopeDispose(() => clearTimeout(turn))

  /** Back to the start screen, which restores the sign-in or offers one. */
  function leave(): void {
    if (router.currentRoute.value.path.startsWith('/member/')) void router.replace('/')
  }

  /** Also known when the team has gone. */
  const teamName = computed<string>((before) => team.value?.name ?? before ?? '')

  /** Takes a change of the member's teams to heart: a selected team that is gone is selected no more. */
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

  /** Selects a team, or none; true when that is a change. */
  function setTeamId(id: Team['id'] | false): boolean {
    const former = team.value?.id
    return login.setTeam(id)?.id !== former
  }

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
    /** A store that looks the app over is offered nothing, unless it sells here itself. */
    isReviewing: computed(() => config.isReviewer && config.usePayment !== config.platform),
    canAddTeam: computed(
      () => !!config.isRegistration && config.online && !!(config.usePayment || config.isFreeRegistration),
    ),
    /** Where the next team is signed up. */
    newTeamAddress: computed(() => `/member/reg/newteam${config.isChangeTeam ? '' : '/form'}`),
    location,
    /** The side menu may be dragged open: not over a strip that scrolls sideways. */
    toggledrag: ref(true),
    refresh,
    leave,
    checkTeams,
    setTeamId,
    ...useNewsCheck({ location, checkTeams, leave }),
  }
}

export type MemberFrame = ReturnType<typeof createMemberFrame>
