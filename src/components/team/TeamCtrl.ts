import { flagOutline, chatbubbleOutline, trophyOutline } from 'ionicons/icons'
import { computed, provide } from 'vue'
import { sameId } from '@/app/readers'
import { usePlace } from '@/app/usePlace'
import type { Tab } from '@/components/layout/TabBar.vue'
import { isActive } from '@/components/login/access'
import { useLoginService } from '@/components/login/LoginService'
import { useMember } from '@/components/member/useMember'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import { useMessageCheck } from '@/components/team/messages/useMessageCheck'
import { logoOutline } from './logoOutline'
import { teamKey, type TeamFrame } from './useTeam'

/** The frame around one team's tabs. It always shows the team in its address; another team gets another frame. */
export function TeamCtrl() {
  const { address, params } = usePlace()
  const teamId = params.teamId ?? ''
  const login = useLoginService()
  const { config } = useMember()

  // Select the team before any screen inside asks for data, since services answer for the selected team.
  if (/^\d+$/.test(teamId)) login.setTeam(teamId, false)

  const team = computed(() => login.getMember()?.teams?.find(({ id }) => sameId(id, teamId)))
  const isSelected = () => !!team.value && sameId(login.getSelectedTeam()?.id, teamId)

  // Teams with the access code "A" (free alternative entry) or "D" (disabled) can't read messages.
  const { unread, nextMessageCheck } = useMessageCheck(() => isSelected() && isActive(team.value))

  const tabs = computed<Tab[]>(() => {
    if (!isActive(team.value)) return []
    const badge = unread.value ? String(unread.value) : undefined
    return [
      tab('roster', 'Lineup', logoOutline, 'team-roster'),
      tab('boxscore', 'Scores', flagOutline, 'team-scores'),
      tab('standings', config.period ? 'Standings' : 'League', trophyOutline, 'team-standings'),
      { ...tab('messages', 'Messages', chatbubbleOutline, 'team-messages'), badge },
    ]
  })

  const tab = (screen: string, title: string, icon: string, name: string): Tab => ({
    name,
    title,
    icon,
    first: `${address}/${screen}`,
  })

  /** The Benchsafe product; `undefined` until a store has sent its products. */
  const hasBSF = () =>
    usePaymentService()
      .getProducts()
      .find(({ name }) => name === 'Benchsafe')

  const frame: TeamFrame = { teamId, address, team, tabs, unread, isSelected, nextMessageCheck, hasBSF }
  provide(teamKey, frame)
  return frame
}
