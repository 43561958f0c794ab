import { useSettingsService } from '@/app/settings/SettingsService'
import { $flash } from '@/components/flash'
import { useLoginService } from './LoginService'

/** What a form has sent, with its transaction number. */
export type Sent<Content> = Content & { transaction?: string }

/**
 * Gives the content of a form a transaction number, so that the server carries out repeats only once. The number belongs
 * to the exact content. If the content equals what was sent `before`, it keeps that number. A corrected text gets a new
 * one, because the server would drop it as a repeat.
 *
 * If the server has no number, the content may be sent without it. Returns `undefined` without a connection.
 */
export async function prepareToSend<Content extends object>(
  content: Content,
  before?: Sent<Content>,
): Promise<Sent<Content> | undefined> {
  const settings = useSettingsService()
  let transaction = before?.transaction
  const isRepeat = transaction && JSON.stringify({ ...content, transaction }) === JSON.stringify(before)
  if (settings.online && !isRepeat) {
    const reply = await useLoginService()
      .getTransaction()
      .catch(() => undefined)
    transaction = reply?.transaction
  }
  if (settings.online) return { ...content, transaction }
  $flash.untilOnline('Connection failed.')
  return undefined
}
