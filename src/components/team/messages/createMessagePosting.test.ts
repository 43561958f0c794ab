/*
 * Sends messages through the store to a simulated game server, and checks what arrives and who is
 * kept from writing. A phone with push is installed where the member's own switch matters, since
 * the switch counts only there; the other tests run without one.
 */
import { expect, it, test, vi } from 'vitest'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useLoginService } from '@/components/login/LoginService'
import { installPhone } from '../../../../local/phone'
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
  // Repeats the same transaction number: each team must still have the message only once.
  await sendMessage({ ...form, rteamid: `${one},${other}` })
  const arrived = world.messages.filter(({ subject }) => subject === '"Hi"')
  expect(arrived.map(({ team, content }) => [team, content])).toEqual([
    [one, 'Don&#39;t - e<br>Bye'],
    [other, 'Don&#39;t - e<br>Bye'],
  ])
  expect(sent.at(-1)!.fields).toMatchObject({ game: expect.any(String), teamid: '1501', action: 'email' })
})

/** Only phones with push messages have the switch for league messages. */
async function playOnPhone(user: string, team: string) {
  installPhone('google')
  await vi.waitUntil(() => useSettingsService().started)
  return playAs(user, team)
}

test.each<[string, string, string]>([
  ['barred', '1525', 'Messaging has been disabled.'],
  ['quiet', '1526', 'Messaging has been turned off.'],
  ['basic', '1511', 'Access restricted.'],
])('%s can’t send', async (user, team, reason) => {
  const { sent } = await playOnPhone(user, team)
  // Clears the requests made while signing in, so that an empty list afterwards proves the form
  // was refused before any request.
  sent.length = 0
  await expect(useMessagesService().sendMessage(form)).rejects.toThrow(reason)
  expect(sent).toEqual([])
})

// A choice on the device wins over the account, as in "Y" with false. Without one the account
// decides, and a missing value there counts as on. "X" in the account blocks the member whatever
// the device says.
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
    await playOnPhone('rowan', '1501')
    useLoginService().getMember()!.messages = { league }
    useSettingsService().set('notify', message === undefined ? undefined : { message })
    expect(useMessagesService().isActive()).toBe(may)
  },
)

// The same member is refused on a phone; here push can't start, so the choice in the account is
// ignored.
it('doesn’t ask for a switch that browsers and Amazon devices lack', async () => {
  await playAs('quiet', '1526')
  expect(useMessagesService().isActive()).toBe(true)
})

it('sends a message for the team on whose board it was written, even if another team is selected now', async () => {
  const { sent } = await playAs('three', '1509')
  const { getLeagueMembers, sendMessage } = useMessagesService()
  const { id } = (await getLeagueMembers())[0]!
  useLoginService().setTeam('1540')
  // The second argument keeps 1509 as the sender; without it, the selected 1540 would be used.
  await sendMessage({ ...form, rteamid: String(id) }, '1509')
  expect(sent.at(-1)!.fields.teamid).toBe('1509')
})
