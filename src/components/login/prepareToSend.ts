import { useSettingsService } from '@/app/settings/SettingsService'
import { $flash } from '@/components/flash'
import { useLoginService } from './LoginService'

/**
 * Gives a form its number: sent again with the same one, it counts once. Without a number it goes, too;
 * without a connection it doesn't, and the answer is false.
 */
export async function prepareToSend(form: { transaction?: string }): Promise<boolean> {
  const settings = useSettingsService()
  if (settings.online && !form.transaction) {
    const reply = await useLoginService()
      .getTransaction()
      .catch(() => undefined)
    form.transaction = reply?.transaction
  }
  if (!settings.online) $flash.error('Connection failed.')
  return settings.online
}
