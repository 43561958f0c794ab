/*
 * Lets a team read its league's message board, change the state of messages and write to other
 * teams. Handlers that need existing messages get them through `boardOf` and change the found
 * objects in place, then take `counts` last, so that the totals in the reply are worked out after
 * the change. Sending goes the other way: the recipients are checked against the league before
 * `post` is called.
 */
import { ACCESS_DENIED } from '../envelope'
import { Refusal, type Answer, type Ask, type Message, type Route, type Team, type World } from '../types'
import { boardOf, leagueOf, post } from '../world/board'
import { text } from '../world/calendar'
import { once } from '../world/once'
import { counts, ownerOf } from '../world/records'

const BOARD = '/golf/razevivez/team/:team/messages'

/**
 * Two pairs of routes overlap. The count shares its path with the board and differs only by
 * `when`, and "/new" also fits the pattern of `:message`. The narrower route stands first in both
 * pairs, so keep this order.
 */
export const routes: Route[] = [
  { method: 'GET', path: BOARD, needs: 'team', when: isCount, answer: total },
  { method: 'GET', path: BOARD, needs: 'team', answer: board },
  { method: 'GET', path: `${BOARD}/new`, needs: 'team', answer: recipients },
  { method: 'GET', path: `${BOARD}/:message`, needs: 'team', answer: message },
  { method: 'POST', path: `${BOARD}/read`, needs: 'team', answer: change({ read: true }) },
  { method: 'POST', path: `${BOARD}/unread`, needs: 'team', answer: change({ read: false }) },
  { method: 'POST', path: `${BOARD}/delete`, needs: 'team', answer: change({ deleted: true }) },
  { method: 'POST', path: `${BOARD}/email`, needs: 'team', refuses: 'AD', answer: send },
]

function isCount({ params }: Ask): boolean {
  return params.get('action') === 'count'
}

function total({ team }: Ask, world: World): Answer {
  return { page: counts(world, team!.id) }
}

/** Returns all messages of the league. The app divides them into pages. */
function board({ team }: Ask, world: World): Answer {
  if (!team!.league) throw new Refusal('Your team has not been assigned to a league.')
  const messages = boardOf(world, team!).map((message) => entry(world, message))
  return { messages, page: counts(world, team!.id) }
}

function entry(world: World, { id, read, sent, from, fromName, subject }: Message) {
  // The current name of the sending team wins, so a renamed team appears under its new name on old
  // messages too. The name stored in the message is used only if the team is no longer in
  // `world.teams`.
  const sender = world.teams.get(from)?.name ?? fromName
  return { id, read: read ? 'Y' : 'N', sent: text(sent), from: sender, rteamid: from, subject }
}

/** Returns a message and marks it as read. */
function message({ team, parts }: Ask, world: World): Answer {
  const found = find(world, team!, parts.message!)
  if (!found) throw new Refusal('Message not found.')
  // Must come before the reply is built, because both `entry` and `counts` run on the changed
  // message.
  found.read = true
  return { message: { ...entry(world, found), content: found.content }, page: counts(world, team!.id) }
}

/**
 * Searches only what `boardOf` returns for this team, so an id from elsewhere gives undefined.
 * `message` refuses that, while `change` passes over it.
 */
function find(world: World, team: Team, id: string | null): Message | undefined {
  return boardOf(world, team).find((message) => message.id === id)
}

/**
 * Marks a message as read, unread or deleted. If that was already done, the reply is the same, because an error would
 * stop the changes that the app still has to send.
 */
function change(facts: Partial<Message>) {
  // The routes call `change` once each, when the table is built, and `facts` stays fixed for that
  // route. `Object.assign` overwrites only the fields named there, so deleting a message keeps its
  // read mark.
  return ({ team, params }: Ask, world: World): Answer => {
    const found = find(world, team!, params.get('id'))
    if (found) Object.assign(found, facts)
    return { message: 'Your messages are up to date.', page: counts(world, team!.id) }
  }
}

// ---------------------------------------------------------------- new messages

const LONGEST_SUBJECT = 200
const LONGEST_MESSAGE = 20_000

function send({ member, team, params }: Ask, world: World): Answer {
  // The checks and the posting are all inside the callback. Whenever `once` answers without
  // calling it, nothing is posted a second time.
  const { message } = once(world, `message|${member!.id}`, params.get('transaction'), () => {
    if (member!.league === 'X') throw new Refusal(ACCESS_DENIED)
    const subject = params.get('subject')?.trim() ?? ''
    const content = params.get('message')?.trim() ?? ''
    if (!subject || !content) throw new Refusal('A message needs a subject and a text.')
    // Lengths are measured after trimming, and the limits themselves are allowed: a subject of 200
    // characters passes, one of 201 is refused.
    if (subject.length > LONGEST_SUBJECT || content.length > LONGEST_MESSAGE) {
      throw new Refusal('This message is too long.')
    }
    const to = chosen(world, team!, params.getAll('rteamid'))
    post(world, team!, to, subject, content)
    return { message: `Your message was sent to ${to.length === 1 ? to[0]!.name : `${to.length} teams`}.` }
  })
  return { message }
}

function chosen(world: World, team: Team, ids: string[]): Team[] {
  const others = othersOf(world, team)
  if (!ids.length) throw new Refusal('Choose who gets the message.')
  // A single unknown id refuses the whole message, so it never goes to just some of the teams. The
  // team's own id counts as unknown, since `othersOf` leaves it out.
  if (ids.some((id) => !others.some((other) => other.id === id))) {
    throw new Refusal('You can only write to teams of your league.')
  }
  // Filters the teams instead of looking up each id, which removes duplicates: the ids 5, 3, 5
  // give two teams, in league order.
  return others.filter(({ id }) => ids.includes(id))
}

function recipients({ team }: Ask, world: World): Answer {
  if (!team!.league) throw new Refusal('Your team has not yet been assigned to a league.')
  const others = othersOf(world, team!)
  if (!others.length) throw new Refusal('There are no teams in your league yet.')
  return {
    teams: others.map((other) => {
      const { first, last } = ownerOf(world, other)
      return { id: other.id, name: other.name, owner: `${first} ${last}`.trim() }
    }),
  }
}

function othersOf(world: World, team: Team): Team[] {
  // Compares objects, not ids, so `team` must be the same object that `leagueOf` lists.
  return leagueOf(world, team).filter((other) => other !== team)
}
