import { expect, it, vi } from 'vitest'
import type { PushMessage } from '@/bridge/types'
import { shell } from '../../../tests/nativeShell'
import { pushFacility } from './push'

it('restores a message as the server has sent it', async () => {
  const heard: PushMessage[] = []
  pushFacility(true).onMessage((message) => heard.push(message))
  const sent = {
    action: '/member/teams',
    vibrate: '[150,75,150]',
    additionalData: '{"custom":{"action":"/x"}}',
  }
  // On Android an opened message has no text. iPhones add the text that they have shown.
  await shell.tell('PushNotifications.pushNotificationActionPerformed', {
    actionId: 'tap',
    notification: { id: '1', data: { ...sent, foreground: 'true' } },
  })
  await shell.tell('PushNotifications.pushNotificationReceived', {
    id: '2',
    title: 'Hi',
    body: 'There',
    data: { aps: { alert: 'There' }, sound: 'default' },
  })
  expect(heard).toEqual([
    {
      notId: '1',
      action: '/member/teams',
      vibrate: [150, 75, 150],
      additionalData: { custom: { action: '/x' } },
      foreground: false,
    },
    { notId: '2', title: 'Hi', body: 'There', sound: 'default', foreground: true },
  ])
})

it('reads the member’s settings of a channel, and creates channels that vibrate', async () => {
  const create = vi.fn()
  const channel = { id: 'roster', name: 'Roster Alerts' }
  shell.answers = {
    'PushNotifications.listChannels': () => ({
      channels: [
        { ...channel, sound: 'content://settings/system/notification_sound' },
        { ...channel, sound: 'android.resource://com.qorvanta/raw/putt' },
        channel,
      ],
    }),
    'PushNotifications.createChannel': create,
  }
  const channels = pushFacility(true).channels!
  expect((await channels.list()).map(({ sound }) => sound)).toEqual(['default', 'putt', false])
  await channels.create({ ...channel, sound: 'default' })
  expect(create).toHaveBeenCalledWith({ ...channel, vibration: true })
})
