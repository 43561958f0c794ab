import { broadcast } from '@/app/events'
import { refreshNext } from '@/app/refreshNext'
import { useSettingsService } from '@/app/settings/SettingsService'
import type { PushMessage } from '@/bridge'
import { $flash, own } from '@/components/flash'
import { ask, tell } from '@/components/layout/popup'
import { useURLService } from '@/components/links/URLService'
import { waitForMember } from '@/components/login/waitForMember'
import { useLoginService } from '@/components/login/LoginService'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import type { createAlerts } from './createAlerts'
import type { Channel, PushState } from './pushState'

/** Shows a push message, or opens the screen that it names. */
export function createMessages(state: PushState, alerts: ReturnType<typeof createAlerts>) {
  const settings = useSettingsService()
  const login = useLoginService()

  /** Called when the member opens a message, and when one arrives while the app is in front. */
  async function receive(sent: PushMessage): Promise<void> {
    const message = withChannelSettings(sent)
    const address = addressOf(message)
    const team = /\/team\/(\d+)(?=\/|$)/.exec(address)?.[1]
    const inFront = message.foreground ?? message.additionalData?.foreground ?? false
    const isForMember = address.startsWith('/member/')
    const isBarred = isForMember && !(await waitForMember())

    if (!address) {
      track('receive', message)
      show(message)
    } else if (isBarred) {
      track('receive', message)
      if (!inFront) await tell('Access Denied', 'Please sign in to continue.')
    } else if (!inFront) {
      track('open', message)
      open(address)
    } else if (team && !login.getTeam(team)) {
      // The team belongs to a member who used this phone before.
      track('receive', message)
    } else if (/\bmessages?\b/.test(address)) {
      track('receive', message)
      broadcast('push:messages', message, team)
    } else {
      const isShown = titleAndText(message).length > 0 || !!pictureOf(message)
      track(isShown ? 'open' : 'receive', message)
      if (isShown) await offerDetails(message, address)
    }
  }

  async function offerDetails(message: PushMessage, address: string): Promise<void> {
    void alerts.play(message.sound, message.vibrate)
    const choices = { ignore: 'Ignore', details: 'Details' }
    if ((await ask({ ...card(message), choices, leadsTo: address, until: [] })) !== 'details') return
    open(address)
  }

  /** The message is about something new, and the app may have an older copy of the screen. */
  function open(address: string): void {
    refreshNext(address)
    void useURLService().open(address)
  }

  /** Shows a message that names no screen. */
  function show(message: PushMessage): void {
    const [first, second] = titleAndText(message)
    const picture = pictureOf(message) ?? pictureOf({ picture: message.image })
    if (picture) void ask({ ...card(message, picture), choices: { ok: 'OK' }, until: [] })
    else if (first) $flash.info(second ? own`${first}<br>${second}` : own`${first}`)
    if (!message.foreground && !message.additionalData?.foreground) return
    if (message.sound) void alerts.play(message.sound, message.vibrate)
    else if (first || picture) alerts.vibrate(message.vibrate)
  }

  /** The member's settings of the channel decide on sound and vibration. A message can only switch them off. */
  function withChannelSettings(message: PushMessage): PushMessage {
    if (!state.service || !settings.notifications[state.service].hasChannels) return message
    const id = message.android_channel_id ?? settings.channels[0]!.id
    const channel = (settings.channels as Channel[]).find((channel) => channel.id === id)
    const { sound = message.sound, vibration = message.vibrate } = channel ?? {}
    return {
      ...message,
      sound: message.sound === false ? false : sound,
      vibrate: message.vibrate === false ? false : vibration,
    }
  }

  /** Title and text. The title is left out when it repeats the text or is the app's name. */
  function titleAndText({ title, message, body }: PushMessage): string[] {
    const text = message || body
    if (!text) return title ? [title] : []
    return title && title !== text && title !== settings.appname ? [title, text] : [text]
  }

  function card(message: PushMessage, picture = pictureOf(message)) {
    const lines = titleAndText(message)
    const text = lines.pop() ?? ''
    return { title: lines[0], text: picture ? own`${text}<br><br><img src="${picture}" alt="">` : text }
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
function addressOf({ action, additionalData: data }: PushMessage): string {
  const address = action ?? (data?.custom ? data.custom.action : data?.action)
  return String(address || '')
    .trim()
    .replace(/^#?\/?(?=member\/)/, '/')
}

/** The picture's address: a file of the app, or https. */
function pictureOf({ picture, additionalData: data }: PushMessage): string | undefined {
  const address = picture || data?.picture || data?.custom?.picture || ''
  if (/^https:\/\//i.test(address)) return address
  return /^[\w-][\w./-]*$/.test(address) ? address.replace(/^www\//, '') : undefined
}
