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

/** The best teams of a period, and how the member's buddies stand among them. */
export function WeeklyStandingsCtrl() {
  const { state, params } = usePlace()
  const isBuddies = state === BUDDIES
  const { team, teamId, address } = useTeam()
  const table = useWeeklyTable()
  const { shown } = table
  const report = usePeriodReport({ ...table, address: { week: count(params.week) }, showsRunning: true })
  const { calendar } = report

  /** "Week 12", "Gold Round 1" */
  const period = computed(() => {
    const { week, playoffs, league } = shown
    if (!week) return undefined
    // Buddies needn't be in the same playoff league.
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
    // Nothing is known yet of who has just come in.
    if (row.isNew) return { isOwn, tag: '' }
    const isDimmed = isClosed([row])
    const id = encodeURIComponent(row.id)
    const scores = isOwn && !shown.playoffs ? `boxscore/${shown.week}` : `standings/${shown.week}/scores`
    return {
      isOwn,
      tag: isRival(row) ? 'in league' : isDimmed ? 'restricted' : '',
      isDimmed,
      address: isDimmed ? undefined : `${address}/${scores}/${id}`,
    }
  }

  /** The selected team, while it isn't among the best. */
  const outside = computed(() => {
    const { own, teams } = shown
    return own && teams.length && !teams.some(({ id }) => sameId(id, own.id)) ? own : undefined
  })

  /** In place of a table: a sentence, what will be there later, or nothing before the season. */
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
  const tabs = computed(() =>
    calendar.current && isActive(team.value) ? standingsTabs(address, shown.week || calendar.current) : [],
  )

  return { page, shown, period, tabs, text, wayTo, outside, hasBuddies, empty }
}
