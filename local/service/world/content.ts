/*
 * Turns the texts in the data files into dated records of the world: golfer news, game news,
 * posts, league messages and Fantasy Bucks entries. Golfers, tournaments, periods, members and
 * teams must exist first, because the texts are tied to them. Ages in the data are subtracted from
 * the current time, while recaps are dated by the end of their period's scoring. `printNews`
 * replaces only the news and posts, so it can run again without touching messages or balances.
 */
import { GONE, goneName, longBoard, middleBoard, shortBoard, type Talk } from '../data/boards'
import { histories } from '../data/histories'
import { gameStories, golferStories, recaps, type GameStory } from '../data/news'
import { blogStories } from '../data/blogStories'
import { escape } from '../pages/html'
import type { BucksRow, GameArticle, Golfer, Message, World } from '../types'
import { memberByEmail } from './accounts'
import { leagueOf } from './board'
import { DAY, HOUR, MINUTE, hasEnded, now } from './calendar'
import { teamsOf } from './records'

/** Adds news, league messages and the history of Fantasy Bucks. All dates are counted back from now. */
export function addContent(world: World): void {
  printNews(world)
  world.messages = Object.entries(BOARDS).flatMap(([user, talk]) => board(world, user, talk))
  // Replaces the whole list, so entries that `moveBucks` has added since would be lost if this ran
  // again.
  world.bucks = Object.keys(histories).flatMap((user) => history(world, user))
}

/** Writes the news again after the calendar has changed, because the articles are about the last tournaments. */
export function printNews(world: World): void {
  const at = now(world)
  world.golferNews = golferStories.map(({ about, hours, headline, teaser, rank }, index) => {
    const golfer = world.golfers.get(String(about))!
    return {
      id: String(88123 - index),
      headline: filled(headline, golferWords(golfer)),
      teaser: filled(teaser, golferWords(golfer)),
      date: at - hours * HOUR,
      rank,
      golfer: golfer.id,
    }
  })
  const stories = [
    ...gameStories.map((story) => ({ ...story, date: at - story.days * DAY })),
    ...recapsOf(world),
  ]
  // Sort before numbering: `gameArticle` derives the id from the position, so the newest article
  // gets 2640. A new recap therefore shifts the ids of older articles.
  world.gameNews = stories.sort((a, b) => b.date - a.date).map(gameArticle)
  world.posts = blogStories.map(({ days, ...post }, index) => ({
    id: String(9400 - index),
    date: at - days * DAY,
    ...post,
  }))
}

function filled(text: string, words: Record<string, string | number>): string {
  // Each placeholder needs an entry in `words`; a missing one would be printed as "undefined".
  return text.replace(/\{(\w+)\}/g, (_, word: string) => String(words[word]))
}

function golferWords({ id, name }: Golfer) {
  // The last part is the first name: "Smith, Jr., John" becomes "John Smith Jr.".
  const [last = '', ...rest] = name.split(', ')
  const first = rest.pop()
  return { id, last: escape(last), name: escape([first, last, ...rest].join(' ')) }
}

// ---------------------------------------------------------------- game news

function recapsOf(world: World): (Omit<GameStory, 'days'> & { date: number })[] {
  // Latest first, with one tournament for each period: periods 5, 5, 4 leave 5 and 4. Recaps are
  // paired with these by position, and surplus recaps are left out.
  const played = [...world.tournaments.values()]
    .filter(({ period, forced }) => hasEnded(world, period) && forced !== 'Cancelled')
    .sort((a, b) => b.period - a.period)
    .filter(({ period }, index, all) => period !== all[index - 1]?.period)
  return recaps.slice(0, played.length).map(({ excerpt, body }, index) => {
    const { name, period } = played[index]!
    return {
      date: world.periods[period - 1]!.scoring.end + 9 * HOUR + 20 * MINUTE,
      slug: `week-${period}`,
      headline: `Week ${period} recap: ${name}`,
      excerpt,
      body: filled(body, { event: escape(name) }),
    }
  })
}

function gameArticle(story: Omit<GameStory, 'days'> & { date: number }, index: number): GameArticle {
  const { date, slug, headline, excerpt, inList, body } = story
  return {
    id: String(2640 - index),
    headline,
    date,
    url: `/golf/razevivez/news/${slug}`,
    excerpt,
    content: inList ? body : undefined,
    body,
  }
}

// ---------------------------------------------------------------- league messages

/** The messages in the leagues of these members. Other leagues have none. */
const BOARDS: Record<string, Talk[]> = { rowan: longBoard, three: middleBoard, pass: shortBoard }
const UNREAD = 2

function board(world: World, user: string, talk: Talk[]): Message[] {
  const team = teamsOf(world, memberByEmail(world, `${user}@example.com`)!)[0]!
  // `from` in a talk is an index into this list, so its order decides who wrote each message.
  const others = leagueOf(world, team).filter((other) => other !== team)
  return talk.map(([hours, from, subject, content], index) => {
    const sender = from === GONE ? undefined : others[from]!
    const words = { me: sender?.first ?? '', you: team.first }
    return {
      team: team.id,
      id: String(4211 - index),
      from: sender?.id ?? '1499',
      fromName: sender?.name ?? goneName,
      subject: filled(subject, words),
      content: filled(content, words),
      sent: now(world) - hours * HOUR,
      read: index >= UNREAD,
      deleted: false,
    }
  })
}

// ---------------------------------------------------------------- Fantasy Bucks

function history(world: World, user: string): BucksRow[] {
  const member = memberByEmail(world, `${user}@example.com`)!
  // Works backwards from today's balance, so the histories must list the newest entry first. With
  // 50 now and amounts of 10 and -5, the rows show 50 and 40.
  let balance = member.fantasybucks
  return histories[user]!.map(([days, amount, headline], index) => {
    const row = {
      member: member.id,
      id: String(member.id * 100 + 99 - index),
      amount,
      balance,
      headline,
      date: now(world) - days * DAY,
    }
    // Subtracted only after the row is built, because a row shows the balance after its own
    // amount.
    balance -= amount
    return row
  })
}
