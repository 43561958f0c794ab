import { defineStore } from 'pinia'
import { isRecord } from '@/app/readers'
import { exchange, type Reply } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { plainText } from './plainText'

/** Sends messages to customer service through the game's server. */
export const useContactService = defineStore('ContactService', () => {
  const settings = useSettingsService()

  /** Sends the form's fields. Recipient and subject are fixed. */
  async function send(form: object): Promise<Reply> {
    const fixed = {
      game: useGameService().getDetails().id,
      action: 'email',
      email_form_to: settings.supportEmail,
      email_subject: settings.contactSubject,
      organization: settings.contactOrganization,
    }
    return exchange({
      action: 'POST',
      url: `${settings.sslUrl}/scripts/contactus.cgi`,
      data: { ...fields(form), ...fixed },
      isPublic: true,
    })
  }

  return { send }
})

/** The filled fields as text; a record is replaced by its id. */
const fields = (form: object): Record<string, string> =>
  Object.fromEntries(
    Object.entries(form)
      .map(([name, value]) => [name, isRecord(value) ? value.id : value])
      .map(([name, value]) => [name, value ? plainText(String(value)) : ''])
      .filter(([, text]) => text),
  )
