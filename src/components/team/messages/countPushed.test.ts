/*
 * Checks that a pushed message plays its sound only for the team still selected once the counts
 * have arrived; the counts themselves are mocked.
 */
import { expect, it, vi } from 'vitest'
import { useLoginService } from '@/components/login/LoginService'
import { usePushNotifyService } from '@/components/notify/PushNotifyService'
import { playAs } from '../../../../tests/playAs'
import { countPushed } from './countPushed'
import { useMessagesService } from './MessagesService'

it.each([
  ['the selected team, with a sound', '1509', undefined, 1],
  ['another team, without a sound', '1540', undefined, 0],
  ['a team that is no longer selected, without a sound', '1509', '1540', 0],
])('counts a new message for %s', async (_, team, next, sounds) => {
  await playAs('three', '1509')
  vi.spyOn(useMessagesService(), 'updateTotals').mockResolvedValue({ total: 3, unread: 2 })
  const play = vi.spyOn(usePushNotifyService(), 'play')
  const counting = countPushed({ sound: 'default' }, team)
  // `countPushed` already waits for the counts here, so it compares 1509 with the newly selected
  // 1540 and stays silent.
  if (next) useLoginService().setTeam(next)
  await counting
  expect(play).toHaveBeenCalledTimes(sounds)
})
