import { expect, it, test } from 'vitest'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useLoginService } from '@/components/login/LoginService'
import { playAs } from '../../../../tests/playAs'
import { useMessagesService } from './MessagesService'

const form = { subject: ' “Hi” ', message: 'Don’t – è👋\nBye ', rteamid: '1502,1503', transaction: '77' }

it('sends a message to the chosen teams, without characters that mail can’t carry', async () => {
  const { world, sent } = await playAs('rowan', '1501')
  const { getLeagueMembers, sendMessage } = useMessagesService()
  const teams = await getLeagueMembers()
  expect(teams[0]).toMatchObject({
    id: expect.any(String),
    name: expect.any(String),
    owner: expect.any(String),
  })
  const [one, other] = teams.map(({ id }) => id)
  await sendMessage({ ...form, rteamid: `${one},${other}` })
  await sendMessage({ ...form, rteamid: `${one},${other}` })
  const arrived = world.messages.filter(({ subject }) => subject === '"Hi"')
  expect(arrived.map(({ team, content }) => [team, content])).toEqual([
    [one, 'Don&#39;t - e<br>Bye'],
    [other, 'Don&#39;t - e<br>Bye'],
  ])
  expect(sent.at(-1)!.fields).toMatchObject({ game: expect.any(String), teamid: '1501', action: 'email' })
})

test.each<[string, string, string]>([
  ['barred', '1525', 'Messaging has been disabled.'],
  ['quiet', '1526', 'Messaging has been turned off.'],
  ['basic', '1511', 'Access restricted.'],
])('%s can’t send', async (user, team, reason) => {
  const { sent } = await playAs(user, team)
  await expect(useMessagesService().sendMessage(form)).rejects.toThrow(reason)
  expect(sent).toEqual([])
})

test.each([
  ['N', undefined, false],
  ['Y', undefined, true],
  [undefined, undefined, true],
  ['N', true, true],
  ['N', 'yes', true],
  ['Y', false, false],
  ['Y', 'off', false],
  ['X', true, false],
])(
  'with "%s" in the account and "%s" on the device, a member may write: %s',
  async (league, message, may) => {
    await playAs('rowan', '1501')
    useLoginService().getMember()!.messages = { league }
    useSettingsService().set('notify', message === undefined ? undefined : { message })
    expect(useMessagesService().isActive()).toBe(may)
  },
)

it('sends a message for the team on whose board it was written, even if another team is selected now', async () => {
  const { sent } = await playAs('three', '1509')
  const { getLeagueMembers, sendMessage } = useMessagesService()
  const { id } = (await getLeagueMembers())[0]!
  useLoginService().setTeam('1540')
  await sendMessage({ ...form, rteamid: String(id) }, '1509')
  expect(sent.at(-1)!.fields.teamid).toBe('1509')
})
