import { computed, ref, shallowRef } from 'vue'
import { logger } from '@/app/logger'
import { lookAgain } from '@/app/lookAgain'
import { sameId } from '@/app/readers'
import { isRefused, Outdated } from '@/app/request'
import { $flash } from '@/components/flash'
import type { Choice } from '@/components/layout/form/choices'
import { useLoaderService } from '@/components/layout/LoaderService'
import { useDraft } from '@/components/login/useDraft'
import { useToastService } from '@/components/notify/ToastService'
import { useTeam } from '@/components/team/useTeam'
import { useMessagesService, type Message } from './MessagesService'
import { trackMessages } from './trackMessages'
import { postingNotice } from './usePosting'

const log = logger('MessageFormCtrl')

export const MESSAGE_FORM = 'league-message'
export const LONGEST_SUBJECT = 60

/**
 * The form for a message to other teams of the league. It appears in a window or on its own screen. `close` is called
 * after a message was sent.
 */
export function MessageFormCtrl(close: () => void) {
  const loader = useLoaderService()
  const messages = useMessagesService()
  const { teamId, nextMessageCheck } = useTeam()

  const draft = useDraft(MESSAGE_FORM, { subject: '', message: '', rteamid: '' })
  const { form } = draft
  const teams = shallowRef<Choice[]>([])
  const sender = shallowRef<Choice>()
  /** Until the list of teams has loaded, the member can only answer the sender. */
  const recipients = computed(() =>
    !teams.value.length && sender.value && sameId(form.rteamid, sender.value.id)
      ? [sender.value]
      : teams.value,
  )

  /** Call this before the form appears. What the member has begun to write about the same message comes back. */
  function prepare(repliedTo?: Partial<Message>, known: Choice[] = []): void {
    const { id = '', subject = '', rteamid = '', from = '' } = repliedTo ?? {}
    sender.value = rteamid ? { id: rteamid, name: from } : undefined
    teams.value = known
    draft.open(`${teamId}/${id}`, {
      subject: (!subject || /^re:/i.test(subject) ? subject : `Re: ${subject}`).slice(0, LONGEST_SUBJECT),
      rteamid: String(rteamid),
    })
    if (!known.length) void loadTeams()
    trackMessages(teamId, 'new')
  }

  /** The list of teams couldn't be loaded. */
  const hasFailed = ref(false)
  lookAgain(() => hasFailed.value, loadTeams)

  async function loadTeams(): Promise<void> {
    try {
      teams.value = await messages.getLeagueMembers()
      hasFailed.value = false
    } catch (reason) {
      if (reason instanceof Outdated) return
      log.warn('Unknown recipients:', reason)
      hasFailed.value = true
    }
  }

  async function send(visit: AbortSignal): Promise<void> {
    $flash()
    const notice = postingNotice(true)
    // The notice may lead to the settings. The text is still there when the member comes back.
    if (notice) return $flash(notice.level, notice.text)
    loader.show('Preparing…')
    const message = await draft.prepare()
    if (!message) return
    if (!visit.aborted) loader.update('Sending…')
    try {
      await messages.sendMessage(message.content, teamId)
    } catch (reason) {
      // The message was sent, but the member has signed out meanwhile. Don't show the notice to the next member.
      if (reason instanceof Outdated) return
      log.warn('Not sent:', reason)
      return $flash.error(isRefused(reason) ? reason.message : 'Cannot send. Please try again.')
    }
    message.settle()
    useToastService().notify('Message sent')
    trackMessages(teamId, 'sent')
    nextMessageCheck(true)
    if (!visit.aborted) close()
  }

  return { form, recipients, hasFailed, prepare, send, closed: draft.close }
}

export type MessageFormState = ReturnType<typeof MessageFormCtrl>
