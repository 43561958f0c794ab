/*
 * Collects a team name while no golfers can be picked, and tells when picking opens. The calendar
 * is read on entering and again on each `event:game`. A suggested name goes straight into the form
 * that the sign-up steps share, and leaving the screen removes it unless the member has confirmed
 * or changed it. Confirming tidies and checks the name before the package step opens.
 */
import { computed, ref } from 'vue'
import { useRouter } from 'vue-router'
import { clockHour, fullMonth, fullWeekday, halfOfDay } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import { listen } from '@/app/events'
import { closeKeyboard } from '@/app/keyboard'
import { onScreen } from '@/app/screen'
import { $flash } from '@/components/flash'
import { useGameService } from '@/components/game/GameService'
import { useLoginService } from '@/components/login/LoginService'
import { signUpAddress } from '@/components/reg/steps'
import { suggestName } from '@/components/reg/suggestName'
import { nameProblem, tidyName } from '@/components/reg/teamName'
import { trackSignUp } from '@/components/reg/trackSignUp'
import { useSignUp } from '@/components/reg/useSignUp'
import { useStepBack } from '@/components/reg/useStepBack'

/** The step "Set Team Name". It replaces "Set Lineup" while no golfers can be picked. */
export function RegistrationTeamCtrl() {
  const router = useRouter()
  const game = useGameService()
  const { form } = useSignUp()

  const readCalendar = () => ({ week: game.getCurrent(), opens: game.isChangeTeam() })
  const calendar = ref(readCalendar())
  listen('event:game', () => (calendar.value = readCalendar()))

  /** When the member can start to pick golfers, for example "Thursday, January 4 at 5 PM". */
  const opening = computed(() => {
    const { opens } = calendar.value
    // Only a text is taken as a time. With any other value, such as true, the opening stays empty.
    const date = typeof opens === 'string' && useDateService().localize(opens)
    if (!date) return ''
    return `${fullWeekday(date)}, ${fullMonth(date)} ${date.getDate()} at ${clockHour(date)} ${halfOfDay(date)}`
  })

  onScreen({
    entering: () => (calendar.value = readCalendar()),
    shown() {
      trackSignUp('team', 'Team Name')
      void suggest()
    },
    leaving() {
      closeKeyboard()
      // An unconfirmed suggestion must not count as a chosen name. It is deleted, not emptied,
      // because `useTeamName` takes every defined `teamname` as set.
      if (suggested && form.teamname === suggested) delete form.teamname
    },
  })

  /** The team name that the server has suggested. `undefined` once the member has accepted it. */
  let suggested: string | undefined

  async function suggest(): Promise<void> {
    if (form.teamname) return
    suggested = await suggestName()
    // The member may type while the request runs, so a name that is there by now wins.
    form.teamname ||= suggested
  }

  function validate(): void {
    $flash()
    form.teamname = tidyName(form.teamname ?? '')
    const problem = nameProblem(form.teamname)
    if (problem) return $flash.error(problem)
    // Must happen before the navigation, or `leaving` would delete the suggestion that the member
    // has just accepted.
    suggested = undefined
    void router.push(signUpAddress('package', useLoginService().isLoggedIn()))
  }

  return {
    form,
    isKnown: computed(game.isKnown),
    hasWeek: computed(() => !!calendar.value.week),
    opening,
    validate,
    up: useStepBack('/reg/account'),
  }
}
