import { useSettingsService } from '@/app/settings/SettingsService'
import { $flash } from '@/components/flash'
import { useLoginService } from './LoginService'

/**
 * Gives the form a transaction number, so that the server carries out repeats only once. If the server has none, the form
 * may be sent without it. Returns false without a connection.
 */
export async function prepareToSend(form: { transaction?: string }): Promise<boolean> {
  const settings = useSettingsService()
  if (settings.online && !form.transaction) {
    const reply = await useLoginService()
      .getTransaction()
      .catch(() => undefined)
    form.transaction = reply?.transaction
  }
  if (!settings.online) $flash.untilOnline('Connection failed.')
  return settings.online
}
