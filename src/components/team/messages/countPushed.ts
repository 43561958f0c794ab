import { logger } from '@/app/logger'
import { sameId } from '@/app/readers'
import type { PushMessage } from '@/bridge'
import { useLoginService } from '@/components/login/LoginService'
import { usePushNotifyService } from '@/components/notify/PushNotifyService'
import { useMessagesService } from './MessagesService'

const log = logger('PushNotifyService')

/**
 * Handles a push message about a league message that arrives while the app is open. Updates the counts, and plays a
 * sound if it is for the selected team.
 */
export async function countPushed({ sound, vibrate }: PushMessage, named?: string): Promise<void> {
  const selected = () => useLoginService().getSelectedTeam()?.id
  const team = named ?? selected()
  if (!team) return
  try {
    const { unread } = await useMessagesService().updateTotals(team)
    // The member may have selected another team meanwhile.
    const isOther = selected() !== undefined && !sameId(selected(), team)
    if (unread && !isOther) await usePushNotifyService().play(sound, vibrate)
  } catch (reason) {
    log.warn('[PUSH] Unable to update message count:', reason)
  }
}
