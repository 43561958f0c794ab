import { computed, ref } from 'vue'
import { useRouter } from 'vue-router'
import { HOUR, MINUTE } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import { openTapped } from '@/app/openTapped'
import { onScreen } from '@/app/screen'
import { useLiveLoop } from '@/app/useLiveLoop'
import { usePlace } from '@/app/usePlace'
import { $flash } from '@/components/flash'
import { useGameService } from '@/components/game/GameService'
import { useLoginService } from '@/components/login/LoginService'
import { lockGolfers } from '@/components/player/pages/lockGolfers'
import { CAP, withOneDecimal, totalOf } from '@/components/player/salaryCap'
import { signUpAddress } from '@/components/reg/steps'
import { trackSignUp } from '@/components/reg/trackSignUp'
import { useSignUp } from '@/components/reg/useSignUp'
import { useTeamName } from '@/components/reg/useTeamName'
import { useStepBack } from '@/components/reg/useStepBack'
import { useTickingNotice } from '@/components/team/lineup/useTickingNotice'
import { blankRoster } from '@/components/team/lineupRecord'
import { checkLineup } from '@/components/team/trade/tradeRoster'

/** The step "Set Lineup". The member picks six golfers and changes the team's name in the title bar. */
export function RegistrationRosterCtrl() {
  const { address } = usePlace()
  const router = useRouter()
  const game = useGameService()
  const { form, hasPicks, cancelRegistration } = useSignUp()
  const name = useTeamName()

  // ------------------------------------------------------------- the lineup

  const roster = computed(() => form.roster ?? [])
  const check = computed(() => checkLineup({ roster: roster.value }))
  const total = computed(() => totalOf(roster.value))
  /** Id of the tapped place in the lineup. It shows a spinner until the next screen opens. */
  const activated = ref<string>()

  const rows = computed(() =>
    roster.value.map((slot) => {
      const choice = `${address}/players/${slot.id}`
      const page = slot.player ? `${choice}/${encodeURIComponent(slot.player.id)}/news` : choice
      return { slot, choice, page, isBusy: activated.value === slot.id }
    }),
  )

  /**
   * The hint that is shown. It tells new members what to do next: name the team, pick golfers, or use the salary cap.
   */
  const hint = computed(() => {
    if (name.isEditing.value) return undefined
    if (!name.isSet.value) return 'name'
    if (!total.value) return 'golfer'
    return total.value < 35 ? 'cap' : undefined
  })
  /**
   * True if the screen keeps space for hints. Decided when it opens, so that the lineup doesn't move when the last
   * hint disappears.
   */
  const hasHints = ref(true)

  function open(slot: string, page: string): void {
    activated.value = slot
    openTapped(router, page, () => (activated.value = undefined))
  }

  /** Resolves when the golfers who have started to play are marked as locked. */
  let locked: Promise<void>

  onScreen({
    entering() {
      form.roster ??= blankRoster()
      hasHints.value = !!hint.value
      locked = lockGolfers(form.roster.flatMap(({ player }) => player ?? []))
    },
    async shown() {
      // No golfers can be picked now. The frame is about to open the step "Set Team Name" instead.
      if (!hasPicks.value) return
      trackSignUp('team', 'Team Name')
      await locked
      if (check.value.errors.length) $flash.error(check.value.errors)
    },
    left: () => (activated.value = undefined),
  })

  // ------------------------------------------------------------- notice in the last hours of sign-ups

  const showDeadline = useTickingNotice()
  useLiveLoop({
    pass() {
      const { END_DATE } = game.getDetails().registration ?? {}
      const left = END_DATE ? useDateService().diff(END_DATE) : 0
      if (left > 0 && left < 4 * HOUR) showDeadline('Signups end', END_DATE!)
      return left
    },
    wait(left = 0) {
      if (left <= 0 || left >= 4 * HOUR) return undefined
      return [30 * MINUTE, 10 * MINUTE, MINUTE].find((wait) => left > wait) ?? left
    },
  })

  // ------------------------------------------------------------- the button "Next"

  function checkRoster(): void {
    name.settle()
    const problems = [...check.value.errors, name.problem.value].filter(Boolean)
    if (problems.length) return $flash.error(problems)
    $flash()
    void router.push(signUpAddress('package', useLoginService().isLoggedIn()))
  }

  return {
    ...name,
    rows,
    open,
    total: computed(() => withOneDecimal(total.value)),
    isComplete: computed(() => check.value.isValid),
    hint,
    hasHints,
    cap: CAP,
    checkRoster,
    up: useStepBack('/reg/account'),
    cancelRegistration,
  }
}
