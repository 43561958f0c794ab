import { computed, ref } from 'vue'
import { useRouter } from 'vue-router'
import { openTapped } from '@/app/openTapped'
import { count, sameId } from '@/app/readers'
import { onScreen } from '@/app/screen'
import { usePlace } from '@/app/usePlace'
import { useGameService } from '@/components/game/GameService'
import { isActive, isBasic, refreshesAfterScoring } from '@/components/login/access'
import { useMember } from '@/components/member/useMember'
import { leaveWithoutTeam } from '@/components/team/leaveWithoutTeam'
import { isDisabled, isForeign, isRestricted } from '@/components/team/period/matchupRules'
import { includesTeam } from '@/components/team/period/scoreboard'
import { useConfirmation } from '@/components/team/useConfirmation'
import { useTeam } from '@/components/team/useTeam'
import { useUpgradeOffer } from '@/components/upgrade/useUpgradeOffer'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { lineupRows } from './lineups'
import { useGolferStats } from './useGolferStats'
import { useScores } from './useScores'

type Id = number | string

/** Name of this screen's address in the Standings tab. There the screen doesn't list the league's scores. */
const STANDINGS = 'member.team.standings-week-boxscore'

/** The matchup of two teams in a week or playoff round: both lineups, and the scores of the league. */
export function BoxscoreCtrl() {
  const router = useRouter()
  const game = useGameService()
  const { state, params } = usePlace()
  const frame = useTeam()
  const { team, teamId, address } = frame
  const { mycodes, myleagues } = useMember()
  const inStandings = state === STANDINGS
  const isConfirmation = useConfirmation()
  leaveWithoutTeam()

  const scores = useScores({
    week: count(params.week),
    other: sameId(params.rteamId, teamId) ? undefined : params.rteamId || undefined,
    isConfirmation,
  })
  const { shown, calendar, trouble, tournaments } = scores

  const upgrade = useUpgradeOffer(frame, { speaksOfBenchsafe: true })

  // ------------------------------------------------------------- what is shown

  const status = computed(() => {
    const { week, teams } = shown
    if (!week) return undefined
    if (teams.length === 1 && teams[0]!.disqualified) return 'disqualified'
    if (calendar.isScored) return scores.isStalled.value ? 'not live' : 'in progress'
    if (!game.isKnown()) return undefined
    return !calendar.current || week <= calendar.current ? 'final' : 'not started'
  })
  const isFinal = computed(() => status.value === 'final')

  const mine = computed(() => ({ team: team.value, codes: mycodes.value, leagues: myleagues.value }))
  /** True if the member has no access to this matchup. */
  const isHidden = computed(() => {
    const { teams, playoffs } = shown
    return (
      !isActive(team.value) || isForeign(teams, mine.value, playoffs > 0) || isRestricted(teams, mine.value)
    )
  })

  const rows = computed(() => lineupRows(shown.teams))

  const lines = computed(() =>
    shown.lines.map((line) => ({
      line,
      /**
       * The team whose matchup opens after a tap: the member's own team if it plays in this matchup, otherwise the
       * first one.
       */
      team: includesTeam(line, teamId) ? teamId : line.teams[0]!.id,
      isOwn: includesTeam(line, teamId),
      isShown: shown.teams.some(({ id }) => includesTeam(line, id)),
      isDisabled: isDisabled(line.teams, mine.value, {
        isPlayoffs: shown.playoffs > 0,
        isFinal: isFinal.value,
      }),
    })),
  )

  const title = computed(() => {
    if (shown.playoffs > 0) return `Playoff Round ${shown.playoffs}`
    return shown.week ? `Week ${shown.week} Scores` : 'League Scores'
  })

  /**
   * Appears if there is no matchup: a text, or `{ what }` with the name of the scores that will appear here later.
   * `undefined` before the season.
   */
  const empty = computed(() => {
    const { week, playoffs, teams } = shown
    const { current } = calendar
    if (!current) return undefined
    const period = (week: number) => (playoffs > 0 ? `playoff round ${playoffs}` : `week ${week}`)
    if (teams.length) return `No roster set for ${period(week)}.`
    if (week > current) return `Scoring for ${period(week)} hasn't started yet.`
    return { what: `${period(current)} scores` }
  })

  /** True if the screen should say that the points are unofficial, because they may still be corrected. */
  const isUnofficial = computed(() => {
    const hasBegun = shown.teams.some(({ roster = [] }) => roster.some(({ total }) => total !== undefined))
    return calendar.isScored && hasBegun && !isHidden.value && !isBasic(team.value)
  })

  const canUpgrade = computed(() => !shown.isLoading && upgrade.opensMore(shown.week, calendar.current))

  // ------------------------------------------------------------- links and taps

  const schedule = computed(() => {
    const isThere = !shown.isLoading && calendar.current && isActive(team.value)
    if (!isThere || (!shown.week && !inStandings)) return undefined
    return {
      address: `${address}/${inStandings ? 'reports' : 'scores'}/schedule/${shown.week || calendar.current}`,
      badge: shown.playoffs ? `R${shown.playoffs}` : String(shown.week || calendar.current),
    }
  })

  const golferAddress = (id: Id = '') =>
    `${address}/${inStandings ? 'reports' : 'scores'}/player/${encodeURIComponent(id)}/news`
  const tournamentAddress = (id: Id = '') => `${address}/scores/event/${shown.week}/${encodeURIComponent(id)}`
  const teamAddress = (id: Id) => `${address}/boxscore/${shown.week}/${encodeURIComponent(id)}`
  const back = params.week && `${address}/${inStandings ? `standings/${params.week}` : 'boxscore'}`

  /** Id of the tapped team or golfer. Its row is highlighted until the next screen has loaded. */
  const activated = ref<Id>()

  function openGolfer(id: Id): void {
    activated.value = id
    openTapped(router, golferAddress(id), () => (activated.value = undefined))
  }

  /** Goes up when another matchup is shown. The screen then scrolls to the top. */
  const switches = ref(0)

  async function viewTeam(id: Id): Promise<void> {
    if (sameId(id, shown.other ?? teamId)) return
    activated.value = id
    track(id)
    const isThere = await scores.view(id)
    if (!sameId(activated.value, id)) return
    activated.value = undefined
    if (isThere) switches.value++
  }

  // ------------------------------------------------------------- each time the screen is entered

  onScreen({
    entering: () => (activated.value = undefined),
    shown() {
      track()
    },
    left: () => (activated.value = undefined),
  })

  function track(other: Id | undefined = shown.other): void {
    const { url } = game.getDetails()
    const { week, playoffs } = shown
    if (!url) return
    const period = playoffs > 0 ? `Playoff Round ${playoffs} ` : week ? `Week ${week} ` : ''
    const rival = other && !sameId(other, teamId) ? other : ''
    useAnalyticsService().trackView({
      location: `${url}/team/${teamId}/boxscore/${week ? `${week}/${rival}` : ''}`,
      title: `${team.value?.name ?? ''} ${period}Boxscore`.trim(),
    })
  }

  async function doRefresh(): Promise<void> {
    track()
    await scores.refresh()
  }

  const { offer, promptForUpgrade, answer: answerOffer } = upgrade

  return {
    teamId,
    title,
    back,
    schedule,
    canUpgrade,
    liveStatus: scores.liveStatus,
    shown,
    trouble,
    tournaments,
    status,
    isFinal,
    isUnofficial,
    rows,
    lines,
    empty,
    isActive: computed(() => isActive(team.value)),
    /** Before the season there won't be a matchup. */
    expectsMatchup: computed(() => shown.isLoading && !!calendar.current),
    isHidden,
    hasLeague: computed(() => !inStandings && isActive(team.value)),
    offersLiveStats: computed(() => upgrade.isOffered.value && refreshesAfterScoring(team.value)),
    golferAddress,
    tournamentAddress,
    teamAddress,
    activated,
    openGolfer,
    viewTeam,
    switches,
    doRefresh,
    offer,
    promptForUpgrade,
    answerOffer,
    ...useGolferStats({
      shown,
      find: (golfer, team) =>
        shown.teams
          .find(({ id }) => sameId(id, team))
          ?.roster?.find(({ player }) => sameId(player?.id, golfer)),
      location: () =>
        scores.schedule.games.value.length === 1 ? scores.schedule.games.value[0]!.location : '',
    }),
  }
}
