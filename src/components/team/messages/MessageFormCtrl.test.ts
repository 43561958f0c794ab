/*
 * Tests the message form against a simulated game. Each test opens the form, calls `prepare` for
 * an answer or a new message, sends it, and compares the form with what has arrived in
 * `game.world.messages`. `game.trouble.with` makes requests fail until it is replaced or deleted.
 */
import { expect, it, vi } from 'vitest'
import { listen } from '@/app/events'
import { useLoginService } from '@/components/login/LoginService'
import { TeamCtrl } from '@/components/team/TeamCtrl'
import { openScreen } from '../../../../tests/openScreen'
import { playAs } from '../../../../tests/playAs'
import { MessageFormCtrl } from './MessageFormCtrl'
import { useMessagesService } from './MessagesService'

/** Opens the form for Rowan's team. `first` and `second` are messages of two other teams of the league. */
async function open() {
  const game = await playAs('rowan', '1501')
  const close = vi.fn()
  const address = '/member/team/1501/messages'
  const { screen } = await openScreen(address, () => MessageFormCtrl(close), { teamId: '1501' }, TeamCtrl)
  // Gives the first message id 1 and the subject "Hello 0", the second id 2 and "Hello 1".
  const [first, second] = (await useMessagesService().getLeagueMembers()).map(({ id, name }, index) => ({
    ...{ id: index + 1, rteamid: id as string, from: name, subject: `Hello ${index}` },
  }))
  // This signal is never aborted, as if the member stayed on the form, so a successful `send` also
  // calls `close`.
  const send = () => screen.send(new AbortController().signal)
  return { ...screen, send, game, close, first: first!, second: second! }
}

const empty = { subject: '', message: '', rteamid: '' }

it('sends an answer only to the team that has written, and then starts an empty message', async () => {
  const { game, close, first, form, recipients, prepare, send } = await open()
  prepare(first)
  // `prepare` doesn't wait for the list of teams, so at this moment the sender is the only choice.
  expect(recipients.value).toEqual([{ id: first.rteamid, name: first.from }])
  form.message = 'You too'
  await send()
  const arrived = game.world.messages.filter(({ content }) => content === 'You too')
  expect(arrived).toMatchObject([{ team: first.rteamid, subject: 'Re: Hello 0' }])
  expect(close).toHaveBeenCalledOnce()
  // The draft's key is now `1501/` instead of `1501/1`, so nothing of the answer may appear here.
  prepare()
  expect(form).toEqual(empty)
})

it('keeps an answer that couldn’t be sent, and never offers it for another message', async () => {
  const { game, close, first, second, form, prepare, send } = await open()
  const notices = vi.fn()
  listen('flash:message', notices)
  prepare(first)
  form.message = 'You too'
  game.trouble.with = (path) => (path.endsWith('/email') ? 'lost' : undefined)
  await send()
  expect(notices.mock.lastCall![0]).toMatchObject([{ text: 'Cannot send. Please try again.' }])
  expect(close).not.toHaveBeenCalled()
  prepare(second)
  expect(form).toEqual({ ...empty, subject: 'Re: Hello 1', rteamid: second.rteamid })
  prepare(first)
  expect(form).toMatchObject({ message: 'You too', rteamid: first.rteamid })
  delete game.trouble.with
  await send()
  // The first attempt reached the game and only its reply was lost. Sending the unchanged text
  // again must not add a second copy.
  expect(game.world.messages.filter(({ content }) => content === 'You too')).toHaveLength(1)
})

it('delivers a corrected text, even if the first one has arrived and only its reply was lost', async () => {
  const { game, first, form, prepare, send } = await open()
  prepare(first)
  form.message = 'See you at 8'
  game.trouble.with = (path) => (path.endsWith('/email') ? 'lost' : undefined)
  await send()
  delete game.trouble.with
  form.message = 'See you at 9'
  await send()
  const arrived = game.world.messages.filter(({ content }) => content.startsWith('See you'))
  // A changed text counts as another message, so both arrive. Sorting keeps the check independent
  // of their order.
  expect(arrived.map(({ content }) => content).sort()).toEqual(['See you at 8', 'See you at 9'])
})

it('shows the next member on this phone nothing of a message that couldn’t be sent', async () => {
  const { game, first, form, prepare, send } = await open()
  prepare()
  Object.assign(form, { subject: 'Secret', message: 'For you only', rteamid: first.rteamid })
  game.trouble.with = () => 'dropped'
  await send()
  expect(form.message).toBe('For you only')
  useLoginService().logout()
  // The unsent text was a new message, so the second call would bring it back if the draft
  // outlived the sign-out.
  prepare(first)
  prepare()
  expect(form).toEqual(empty)
})
