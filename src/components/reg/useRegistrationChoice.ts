/*
 * Connects the golfer lists and pages to the sign-up form: a pick is written into the form's
 * roster, then the lineup opens again. The title and the selection are read from the form at each
 * access, while the addresses are worked out once, when the function is called.
 */
import { useGoUp } from '@/app/back'
import { sameId } from '@/app/readers'
import { usePlace } from '@/app/usePlace'
import { salary } from '@/components/player/golferTexts'
import type { GolferChoice } from '@/components/player/pages/golferChoice'
import { CAP, salaryLeftFor, totalOf } from '@/components/player/salaryCap'
import { useRegistrationFormService } from './RegistrationFormService'

/** Lets the member pick a golfer for the new team, on the same lists and pages that are used for trades. */
export function useRegistrationChoice(): GolferChoice {
  const { address, params } = usePlace()
  const goUp = useGoUp()
  const slot = params.rosterId ?? ''
  const { getDetails, setPlayer } = useRegistrationFormService()
  // From "/member/reg/newteam/players/B6" this keeps "/member/reg/newteam". The address must
  // contain "/players/": otherwise `indexOf` gives -1 and only the last character is cut off.
  const lineup = address.slice(0, address.indexOf('/players/'))
  const list = `${lineup}/players/${encodeURIComponent(slot)}`

  const roster = () => getDetails().roster ?? []
  const place = () => roster().find(({ id }) => sameId(id, slot))

  return {
    slot,
    get title() {
      return totalOf(roster()) > 0 ? `Available: ${salary(salaryLeftFor(place(), roster(), CAP))}` : 'Golfers'
    },
    get selected() {
      return place()?.player?.id
    },
    get scrolled() {
      return getDetails().scrolled
    },
    noteScrolled: (top) => void (getDetails().scrolled = top),
    canPick: ({ locked }) => !!place() && !locked,
    pick(golfer) {
      // Throwing here keeps the page open, so a pick that wasn't stored doesn't look like a
      // success.
      if (!setPlayer(slot, golfer)) throw new Error('No such place.')
      goUp(lineup)
    },
    list,
    pageOf: ({ id }) => `${list}/${encodeURIComponent(id)}/news`,
    back: lineup,
    trackPath: '/register/player/',
    isNewTeam: true,
  }
}
