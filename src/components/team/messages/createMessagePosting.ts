import { listen } from '@/app/events'
import { list } from '@/app/readers'
import { ask, exchange } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { plainText } from '@/components/contact/plainText'
import { useGameService } from '@/components/game/GameService'
import type { Choice } from '@/components/layout/form/choices'
import { isShutOut } from '@/components/login/access'
import { useLoginService } from '@/components/login/LoginService'
import { channelChoices } from '@/components/notify/push/channelChoices'
import type { Id, KeptBoards } from './keptBoards'

export interface MessageForm {
  subject: string
  message: string
  /** Ids of the recipients' teams, joined by commas. */
  rteamid: string
  /** Transaction number. Sent twice with the same number, the message arrives once. */
  transaction?: string
}

/** Errors that mean "there is nobody to write to yet". */
const NOBODY = ['not yet been assigned', 'no teams']

/** Sends messages to teams of the league, and tells who may do so. */
export function createMessagePosting(boards: KeptBoards) {
  const settings = useSettingsService()
  const login = useLoginService()

  /** Messages that couldn't be sent, by what they reply to. Their text returns when the member writes again. */
  const unsent = new Map<string, MessageForm>()
  listen('event:logout', () => unsent.clear())

  /** The member is barred from writing messages. */
  function isDisabled(): boolean {
    const member = login.getMember()
    return !member?.token || member.messages?.league === 'X'
  }

  /** Members who turned league messages off can't write any. The choice on this device wins over the account's. */
  const isActive = (): boolean => !isDisabled() && !!channelChoices().message

  /** The teams that can receive a message. */
  async function getLeagueMembers(): Promise<Choice[]> {
    const team = boards.mine()
    return ask({
      store: boards.store,
      key: boards.keyOf(team, 'teams'),
      url: `${await boards.urlOf(team)}new`,
      nothing: NOBODY,
      missing: 'No teams available.',
      offline: 'No teams available.',
      read: ({ teams }) => list(teams as Choice[]),
      // Don't cache an empty list: the team may get a league any minute.
      maxAge: ({ length }) => (length ? undefined : 0),
    })
  }

  async function sendMessage(form: MessageForm, team: Id = boards.mine()): Promise<void> {
    const { subject, message, rteamid, transaction } = form
    const url = `${await boards.urlOf(team)}email`
    if (isDisabled()) throw new Error('Messaging has been disabled.')
    if (!isActive()) throw new Error('Messaging has been turned off.')
    if (isShutOut(login.getTeam(team))) throw new Error('Access restricted.')
    // In debug mode, staff can try the form without sending anything.
    if (settings.debug) return
    const reply = await exchange({
      action: 'POST',
      url,
      data: {
        game: useGameService().getDetails().id,
        teamid: team,
        subject: plainText(subject),
        message: plainText(message),
        action: 'email',
        rteamid: rteamid.split(','),
        transaction,
      },
      unreachable: 'Cannot send. Check network connection.',
      missing: 'Message not sent.',
    })
    if (!reply.message) throw new Error('Message not sent.')
  }

  return { unsent, isDisabled, isActive, getLeagueMembers, sendMessage }
}
