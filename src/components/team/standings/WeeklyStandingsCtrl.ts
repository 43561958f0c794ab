import { computed } from 'vue'
import { count, sameId } from '@/app/readers'
import { usePlace } from '@/app/usePlace'
import { isActive, refreshesAfterScoring } from '@/components/login/access'
import { usePeriodReport } from '@/components/team/period/usePeriodReport'
import { useTeam } from '@/components/team/useTeam'
import type { WeeklyRow } from './readWeekly'
import { bowlText, roundText, weekText } from './rowTexts'
import { standingsTabs } from './standingsTabs'
import { useStandingsPage } from './useStandingsPage'
import { useWeeklyTable } from './useWeeklyTable'

const BUDDIES = 'member.team.standings-week-buddies'

/** The best 100 teams of a week or playoff round. The same screen also lists the member's buddies. */
export function WeeklyStandingsCtrl() {
  const { state, params } = usePlace()
  const isBuddies = state === BUDDIES
  const { team, teamId, address } = useTeam()
  const table = useWeeklyTable()
  const { shown } = table
  const report = usePeriodReport({ ...table, address: { week: count(params.week) }, showsRunning: true })
  const { calendar } = report

  /** For example "Week 12" or "Gold Round 1". */
  const period = computed(() => {
    const { week, playoffs, league } = shown
    if (!week) return undefined
    // Buddies may play in different playoff leagues, so don't name one.
    const name = (!isBuddies && league?.name) || 'Playoff'
    return playoffs ? `${name} Round ${playoffs}` : `Week ${week}`
  })

  const { isClosed, isRival, page } = useStandingsPage({
    report,
    shown,
    schedule: () => shown.week,
    view: () => [`week/${shown.week || ''}`, period.value ? `Top 100 for ${period.value}` : 'Top 100'],
  })

  const text = computed(() => (shown.playoffs ? (shown.league ? bowlText : roundText) : weekText))

  function wayTo(row: WeeklyRow) {
    const isOwn = sameId(row.id, teamId)
    // This team has entered the best 100 since the last report, so its league and owner aren't known yet.
    if (row.isNew) return { isOwn, tag: '' }
    const isDimmed = isClosed([row])
    const tag = isRival(row) ? 'in league' : isDimmed ? 'restricted' : ''
    const id = encodeURIComponent(row.id)
    const scores = isOwn && !shown.playoffs ? `boxscore/${shown.week}` : `standings/${shown.week}/scores`
    return {
      isOwn,
      tag: isBuddies && !shown.playoffs ? '' : tag,
      isDimmed,
      address: isDimmed ? undefined : `${address}/${scores}/${id}`,
    }
  }

  /** The selected team, if it isn't one of the best 100. It gets a row of its own. */
  const outside = computed(() => {
    const { own, teams } = shown
    return own && teams.length && !teams.some(({ id }) => sameId(id, own.id)) ? own : undefined
  })

  /**
   * Appears if there are no standings: a text, or `{ what }` with the name of the standings that will appear here
   * later. `undefined` before the season.
   */
  const empty = computed(() => {
    const { current } = calendar
    if (!current) return undefined
    const week = `Week ${shown.week || current}`
    const isBest = !isBuddies && !shown.playoffs
    const what = isBest ? `Top 100 for ${week}` : `${shown.playoffs ? period.value : week} standings`
    return !shown.week && refreshesAfterScoring(team.value)
      ? { what: `the ${what}`, sooner: `the ${shown.playoffs ? 'Playoff Standings' : 'Top 100'}` }
      : `${what} not yet available`
  })

  const hasBuddies = computed(() => shown.buddies.length > 1)
  const tabs = computed(() => {
    // After the season there is no current period, but the last one can still be shown.
    const week = shown.week || calendar.current
    return week && isActive(team.value) ? standingsTabs(address, week) : []
  })

  return { page, shown, period, tabs, text, wayTo, outside, hasBuddies, empty }
}
