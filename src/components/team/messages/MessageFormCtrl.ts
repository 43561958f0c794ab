import { computed, reactive, shallowRef } from 'vue'
import { logger } from '@/app/logger'
import { Outdated } from '@/app/request'
import { $flash } from '@/components/flash'
import type { Choice } from '@/components/layout/form/choices'
import { useLoaderService } from '@/components/layout/LoaderService'
import { prepareToSend } from '@/components/login/prepareToSend'
import { useToastService } from '@/components/notify/ToastService'
import { useTeam } from '@/components/team/useTeam'
import { useMessagesService, type Message, type MessageForm } from './MessagesService'
import { trackMessages } from './trackMessages'
import { postingNotice } from './usePosting'

const log = logger('MessageFormCtrl')

/**
 * The form for a message to other teams of the league. It appears in a window or on its own screen. `close` is called
 * after a message was sent.
 */
export function MessageFormCtrl(close: () => void) {
  const loader = useLoaderService()
  const messages = useMessagesService()
  const { teamId, nextMessageCheck } = useTeam()

  const form = reactive<MessageForm>({ subject: '', message: '', rteamid: '' })
  const teams = shallowRef<Choice[]>([])
  const sender = shallowRef<Choice>()
  /**
   * Identifies the team and the message that the member answers. If a text couldn't be sent, it comes back when the
   * form opens for the same purpose.
   */
  let purpose = ''
  /** Until the list of teams has loaded, the member can only answer the sender. */
  const recipients = computed(() => (teams.value.length || !sender.value ? teams.value : [sender.value]))

  /**
   * Call this before the form appears. It clears the form, so that old text doesn't go to new recipients. If an
   * answer to the same message couldn't be sent before, its text comes back.
   */
  function prepare(repliedTo?: Partial<Message>, known: Choice[] = []): void {
    const { subject = '', rteamid = '', from = '' } = repliedTo ?? {}
    purpose = `${teamId}/${repliedTo?.id ?? ''}`
    sender.value = rteamid ? { id: rteamid, name: from } : undefined
    teams.value = known
    Object.assign(form, {
      subject: !subject || /^re:/i.test(subject) ? subject : `Re: ${subject}`,
      rteamid: String(rteamid),
      message: '',
      transaction: undefined,
      ...messages.unsent.get(purpose),
    })
    messages.unsent.delete(purpose)
    if (!known.length) void loadTeams()
    trackMessages(teamId, 'new')
  }

  async function loadTeams(): Promise<void> {
    try {
      teams.value = await messages.getLeagueMembers()
    } catch (reason) {
      log.warn('Nobody to write to:', reason)
    }
  }

  async function send(visit: AbortSignal): Promise<void> {
    $flash()
    const notice = postingNotice(true)
    // Copy the fields now: the member may start another message before this one is sent.
    const message = { ...form }
    const sentFor = purpose
    if (notice) {
      // The notice may lead to the settings. The text is still there when the member comes back.
      messages.unsent.set(sentFor, message)
      return $flash(notice.level, notice.text)
    }
    loader.show('Preparing…')
    if (!(await prepareToSend(message))) return void messages.unsent.set(sentFor, message)
    if (!visit.aborted) {
      form.transaction = message.transaction
      loader.update('Sending…')
    }
    try {
      await messages.sendMessage(message, teamId)
    } catch (reason) {
      // The message was sent, but the member has signed out meanwhile. Don't show the notice to the next member.
      if (reason instanceof Outdated) return
      log.warn('Not sent:', reason)
      messages.unsent.set(sentFor, message)
      return $flash.error('Cannot send. Please try again.')
    }
    messages.unsent.delete(sentFor)
    useToastService().notify('Message sent')
    trackMessages(teamId, 'sent')
    nextMessageCheck(true)
    if (!visit.aborted) close()
  }

  return { form, recipients, prepare, send }
}

export type MessageFormState = ReturnType<typeof MessageFormCtrl>
