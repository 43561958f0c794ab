import { list } from '@/app/readers'
import { ask, exchange } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { plainText } from '@/components/contact/plainText'
import { useGameService } from '@/components/game/GameService'
import type { Choice } from '@/components/layout/form/choices'
import { isShutOut } from '@/components/login/access'
import { useLoginService } from '@/components/login/LoginService'
import type { Sent } from '@/components/login/prepareToSend'
import { channelChoices } from '@/components/notify/push/channelChoices'
import { usePushNotifyService } from '@/components/notify/PushNotifyService'
import type { Id, KeptBoards } from './keptBoards'

// A type, since an interface has no index signature.
export type MessageForm = {
  subject: string
  message: string
  /** Ids of the teams that get the message, separated by commas. */
  rteamid: string
}

/** Errors that mean "there are no other teams to write to yet". */
const NOBODY = ['not yet been assigned', 'no teams']

/** Sends messages to other teams of the league, and checks who may send them. */
export function createMessagePosting(boards: KeptBoards) {
  const settings = useSettingsService()
  const login = useLoginService()

  /** True if customer service has blocked this member from writing messages. */
  function isDisabled(): boolean {
    const member = login.getMember()
    // While the phone's key store doesn't answer, the token is unknown.
    return (settings.isTokenKnown() && !member?.token) || member?.messages?.league === 'X'
  }

  /**
   * Members who have turned off league messages can't write any. Their choice on this device takes precedence over
   * the one in their account. Without push there is no switch to turn them on again, so the choice doesn't count.
   */
  const isActive = (): boolean =>
    !isDisabled() && (!usePushNotifyService().canInitialize() || !!channelChoices().message)

  /** The teams that can receive a message. */
  async function getLeagueMembers(): Promise<Choice[]> {
    const team = boards.requireTeam()
    return ask({
      store: boards.store,
      key: boards.keyOf(team, 'teams'),
      url: `${await boards.urlOf(team)}new`,
      emptyIf: NOBODY,
      offline: 'No teams available.',
      read: ({ teams }) => list(teams as Choice[]),
      // Don't cache an empty list: the team may be put into a league at any minute.
      maxAge: ({ length }) => (length ? undefined : 0),
    })
  }

  async function sendMessage(form: Sent<MessageForm>, team: Id = boards.requireTeam()): Promise<void> {
    const { subject, message, rteamid, transaction } = form
    const url = `${await boards.urlOf(team)}email`
    if (isDisabled()) throw new Error('Messaging has been disabled.')
    if (!isActive()) throw new Error('Messaging has been turned off.')
    if (isShutOut(login.getTeam(team))) throw new Error('Access restricted.')
    // In debug mode nothing is sent, so that staff can try the form.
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
    })
    if (!reply.message) throw new Error('Message not sent.')
  }

  return { isDisabled, isActive, getLeagueMembers, sendMessage }
}
