import { broadcast } from '@/app/events'
import { useSettingsService } from '@/app/settings/SettingsService'
import type { PushMessage } from '@/bridge'
import { $flash, own } from '@/components/flash'
import { ask, tell } from '@/components/layout/popup'
import { useURLService } from '@/components/links/URLService'
import { knowMember } from '@/components/login/knowMember'
import { useLoginService } from '@/components/login/LoginService'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import type { createAlerts } from './createAlerts'
import type { Channel, PushState } from './pushState'

/** Shows, sounds or opens what a message is about. */
export function createMessages(state: PushState, alerts: ReturnType<typeof createAlerts>) {
  const settings = useSettingsService()
  const login = useLoginService()

  /** The member opened the app with the message, or it came while the app was in front. */
  async function receive(sent: PushMessage): Promise<void> {
    const message = asSetOnPhone(sent)
    const address = addressOf(message)
    const team = /\/team\/(\d+)(?=\/|$)/.exec(address)?.[1]
    const inFront = message.foreground ?? message.additionalData?.foreground ?? false
    const isForMember = address.startsWith('/member/')
    const isBarred = isForMember && !(await knowMember())

    if (!address) {
      track('receive', message)
      show(message)
    } else if (isBarred) {
      track('receive', message)
      if (!inFront) await tell('Access Denied', 'Please sign in to continue.')
    } else if (!inFront) {
      track('open', message)
      void useURLService().open(address)
    } else if (team && !login.getTeam(team)) {
      // It was meant for whoever used this phone before.
      track('receive', message)
    } else if (/\bmessages?\b/.test(address)) {
      track('receive', message)
      broadcast('push:messages', message, team)
    } else {
      const isShown = wordsOf(message).length > 0 || !!pictureOf(message)
      track(isShown ? 'open' : 'receive', message)
      if (isShown) await offer(message, address, team)
    }
  }

  async function offer(message: PushMessage, address: string, team?: string): Promise<void> {
    void alerts.play(message.sound, message.vibrate)
    const choices = { ignore: 'Ignore', details: 'Details' }
    if ((await ask({ ...card(message), choices })) !== 'details') return
    if (team && login.getTeam(team)) login.setTeam(team)
    void useURLService().open(address)
  }

  /** A message that leads nowhere. */
  function show(message: PushMessage): void {
    const [first, second] = wordsOf(message)
    const picture = pictureOf(message) ?? pictureOf({ picture: message.image })
    if (picture) void ask({ ...card(message, picture), choices: { ok: 'OK' } })
    else if (first) $flash.info(second ? own`${first}<br>${second}` : own`${first}`)
    if (!message.foreground && !message.additionalData?.foreground) return
    if (message.sound) void alerts.play(message.sound, message.vibrate)
    else if (first || picture) alerts.vibrate(message.vibrate)
  }

  /** How a channel sounds is the member's to say; a message can only ask for less. */
  function asSetOnPhone(message: PushMessage): PushMessage {
    if (!state.service || !settings.notifications[state.service].hasChannels) return message
    const id = message.android_channel_id ?? settings.channels[0]!.id
    const channel = (settings.channels as Channel[]).find((one) => one.id === id)
    const { sound = message.sound, vibration = message.vibrate } = channel ?? {}
    return {
      ...message,
      sound: message.sound === false ? false : sound,
      vibrate: message.vibrate === false ? false : vibration,
    }
  }

  /** Title and text. A title that only repeats either the text or the app's name says nothing beside it. */
  function wordsOf({ title, message, body }: PushMessage): string[] {
    const text = message || body
    if (!text) return title ? [title] : []
    return title && title !== text && title !== settings.appname ? [title, text] : [text]
  }

  function card(message: PushMessage, picture = pictureOf(message)) {
    const words = wordsOf(message)
    const text = words.pop() ?? ''
    return { title: words[0], text: picture ? own`${text}<br><br><img src="${picture}" alt="">` : text }
  }

  function track(action: 'open' | 'receive', message: PushMessage): void {
    const { title, android_channel_id: channel, notId, additionalData } = message
    const hasChannels = state.service && settings.notifications[state.service].hasChannels
    useAnalyticsService().trackEvent(`notification_${action}`, {
      message_source: state.service,
      message_device_time: Math.floor(Date.now() / 1000),
      message_id: notId ?? additionalData?.notId,
      message_name: title || settings.appname,
      message_channel: channel ?? (hasChannels ? settings.channels[0]!.id : undefined),
    })
  }

  return receive
}

/** "#/member/team/1501/roster" and "member/team/1501/roster" mean the same. */
function addressOf({ action, additionalData: more }: PushMessage): string {
  const address = action ?? (more?.custom ? more.custom.action : more?.action)
  return String(address || '')
    .trim()
    .replace(/^#?\/?(?=member\/)/, '/')
}

/** Of the app's own files, or from a secure address. */
function pictureOf({ picture, additionalData: more }: PushMessage): string | undefined {
  const address = picture || more?.picture || more?.custom?.picture || ''
  if (/^https:\/\//i.test(address)) return address
  return /^[\w-][\w./-]*$/.test(address) ? address.replace(/^www\//, '') : undefined
}
