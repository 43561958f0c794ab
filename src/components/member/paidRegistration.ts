import { logger } from '@/app/logger'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { ask } from '@/components/layout/popup'
import { usePaymentService, type Purchase } from '@/components/payment/stores/PaymentService'
import { useRegistrationService } from '@/components/reg/RegistrationService'
import { trackSignUp } from '@/components/reg/trackSignUp'
import type { MemberFrame } from './useMember'

const log = logger('MyTeamsCtrl')

/** An entry package. Other purchases can be recorded without asking the member. */
const isEntry = ({ id, name }: Purchase) => id.startsWith('R') && !!name && !/\bupgrade\b/i.test(name)

/**
 * Finds an entry that was paid in a store but has no team yet: the game needs the team's name and golfers first.
 * `force` also finds one that the member has just postponed.
 */
export async function findPaidEntry(
  { member, teams, teamLimit }: MemberFrame,
  force = false,
): Promise<Purchase | undefined> {
  const settings = useSettingsService()
  const payment = usePaymentService()
  const isReady = () => !settings.paused && settings.online && payment.getPending().length > 0
  if (!payment.isInitialized() || !isReady()) return undefined
  try {
    await payment.consume()
    const mayAdd = !teamLimit.value || teams.value.length < teamLimit.value
    if (!isReady() || !useGameService().isRegistration() || !mayAdd) return undefined
    const entry = payment
      .getPending()
      .find((purchase) => isEntry(purchase) && payment.canPrompt(purchase, member.value, force))
    if (entry) await useRegistrationService().canPurchase(entry.id)
    return entry
  } catch (reason) {
    log.warn('No team to set up:', reason)
    return undefined
  }
}

/** Asks whether to set up the new team now. Returns true if so. */
export async function askToSetUp(): Promise<boolean> {
  trackSignUp('')
  const answer = await ask({
    title: 'Add Your Team',
    text: 'Are you ready to start setting up your new team?',
    choices: { later: 'Not Now', add: 'Add Team' },
  })
  if (answer !== 'add') trackSignUp('cancel')
  return answer === 'add'
}
