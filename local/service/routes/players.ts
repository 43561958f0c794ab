import { Refusal, type Answer, type Ask, type Golfer, type Route, type World } from '../types'
import { LAST, currentPeriod, hasEnded, isScoring, lineupPeriod, periodOf } from '../world/calendar'
import { lineupOf } from '../world/lineups'
import { golferRecord, pointsLines, tournamentRecord, tournamentsOf } from '../world/records'
import { resultOf, tournamentResults } from '../world/scoring'
import { articleRecord } from './news'

export const routes: Route[] = [
  {
    method: 'GET',
    path: '/golf/razevivez/player',
    aliases: ['/scripts/displaysalaries.cgi'],
    needs: 'open',
    answer: golfers,
  },
  {
    method: 'GET',
    path: '/golf/razevivez/player/:golfer',
    aliases: ['/scripts/playerbio.cgi'],
    needs: 'open',
    // "/player/news" is the list of news, not a golfer whose id is "news".
    when: ({ parts }) => parts.golfer !== 'news',
    answer: biography,
  },
  {
    method: 'GET',
    path: '/golf/razevivez/player/:golfer/stats/:period',
    aliases: ['/scripts/playerstats.cgi'],
    needs: 'open',
    answer: statistics,
  },
]

// ---------------------------------------------------------------- list of golfers

function golfers({ params }: Ask, world: World): Answer {
  const found = world.switches.golfers ? chosen([...world.golfers.values()], params) : []
  const limit = count(params.get('limit'), 40) || found.length
  const page = count(params.get('page'), 0)
  const shown = inOrder(found, params.get('sortorder') === 'asc').slice(page * limit, (page + 1) * limit)
  if (!shown.length) throw new Refusal('No golfers found.')
  const owned = ownership(world)
  return {
    player: shown.map(({ id }) => ({ ...golferRecord(world, id), owned: owned(id) })),
    page: { total: Math.ceil(found.length / limit) - 1 },
  }
}

/** Returns a function that tells for a golfer how many percent of the teams have them in the lineup. */
function ownership(world: World) {
  const period = lineupPeriod(world)
  const lineups = [...world.teams.keys()].map((team) => lineupOf(world, team, period))
  return (id: string) => Math.round((100 * lineups.filter((one) => one.includes(id)).length) / lineups.length)
}

function chosen(all: Golfer[], params: URLSearchParams): Golfer[] {
  // `teamname` searches for a golfer's professional team. Golfers have none, so nobody is found.
  if (params.get('teamname')) return []
  const ids = params.getAll('playerid')
  if (ids.length) return all.filter(({ id }) => ids.includes(id))
  const keyword = plain(params.get('search') ?? '')
  return keyword === '-' ? all : all.filter(({ name }) => plain(name).includes(keyword))
}

/**
 * Sorts golfers by salary, usually the highest first. Equal salaries are sorted by name, or a golfer could appear on
 * two pages of the list.
 */
function inOrder(golfers: Golfer[], cheapestFirst: boolean): Golfer[] {
  const way = cheapestFirst ? -1 : 1
  return golfers.sort(
    (a, b) =>
      way * (b.salary - a.salary) || a.name.localeCompare(b.name, 'en') || Number(a.id) - Number(b.id),
  )
}

function plain(text: string): string {
  return text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase().trim()
}

function count(text: string | null, missing: number): number {
  if (text === null) return missing
  if (!/^\d{1,4}$/.test(text)) throw new Refusal('Invalid page provided.')
  return Number(text)
}

// ---------------------------------------------------------------- one golfer

function biography({ parts, params }: Ask, world: World): Answer {
  const { id } = known(world, parts.golfer ?? params.get('rpplayerid'))
  return {
    player: { ...golferRecord(world, id), owned: ownership(world)(id) },
    news: world.golferNews
      .filter(({ golfer }) => golfer === id)
      .slice(0, 20)
      .map((article) => articleRecord(world, article)),
    stats: career(world, id).map((period) => periodRecord(world, id, period)),
    schedule: { event: schedule(world, id) },
    ratio: ratio(world, id),
  }
}

function statistics({ parts, params }: Ask, world: World): Answer {
  const { id } = known(world, parts.golfer ?? params.get('rpplayerid'))
  const period = Number(parts.period ?? params.get('week'))
  if (!periodOf(world, period) || period > currentPeriod(world)) throw new Refusal('Not yet scored.')
  return { player: golferRecord(world, id), stats: periodRecord(world, id, period) }
}

function known(world: World, id: string | null): Golfer {
  const golfer = world.golfers.get(id ?? '')
  if (!golfer) throw new Refusal('Golfer Not Found')
  return golfer
}

/** Lists the periods since the golfer's first tournament, the newest first. */
function career(world: World, id: string): number[] {
  const periods = Array.from({ length: currentPeriod(world) }, (_, index) => index + 1)
  const first = periods.findIndex((period) => resultOf(world, id, period))
  return first < 0 ? [] : periods.slice(first).reverse()
}

function periodRecord(world: World, id: string, period: number) {
  const result = resultOf(world, id, period)
  const event = result ? [played(world, result.tournament)] : [{ status: 'bye' }]
  return {
    id: period,
    total: result?.total ?? '',
    playoffs: periodOf(world, period)!.round,
    headline: result?.headline ?? '',
    event,
    details: pointsLines(result),
  }
}

function played(world: World, tournament: string) {
  const { id, start, location, status } = tournamentRecord(world, world.tournaments.get(tournament)!)
  return { id, start, location, status }
}

/**
 * Lists the golfer's next tournaments, the current one first. The status "bye" means that they have this week off.
 */
function schedule(world: World, id: string) {
  const current = currentPeriod(world)
  const first = current > 0 && isScoring(world, current) ? current : current + 1
  const periods = Array.from({ length: Math.max(0, LAST - first + 1) }, (_, index) => first + index)
  return periods.flatMap((period) => {
    const own = tournamentsOf(world, period).filter(({ field }) => field.includes(id))
    if (own.length) return own.map((tournament) => tournamentRecord(world, tournament))
    return period === first ? [{ status: 'bye', period }] : []
  })
}

// ---------------------------------------------------------------- value rating

/** Rates a golfer from "cold" to "fire": compares their points in the last period with their salary. */
function ratio(world: World, id: string) {
  const week = world.periods.findLast(({ number }) => hasEnded(world, number))?.number
  if (!week) return { status: '' }
  const scores = tournamentsOf(world, week).flatMap((tournament) =>
    [...tournamentResults(world, tournament)]
      .filter(([, { total, withdrawn }]) => total !== null && !withdrawn && !tournament.forced)
      .map(([golfer, { total }]) => ({ golfer: world.golfers.get(golfer)!, total: total! })),
  )
  const best = scores.reduce((a, b) => (b.total > a.total ? b : a), scores[0]!)
  const average = scores.reduce((sum, { total }) => sum + total, 0) / (scores.length || 1)
  const own = scores.find(({ golfer }) => golfer.id === id)
  return {
    status: own ? rating(own.total / average, own.golfer.salary) : '',
    week,
    lastweek: resultOf(world, id, week)?.total ?? '',
    current: currentPeriod(world),
    playoffs: periodOf(world, week)!.round,
    ...(best && {
      leader: { id: best.golfer.id, name: best.golfer.name, total: best.total, salary: best.golfer.salary },
    }),
    average: Math.round(average),
  }
}

/** For each rating, the lowest points that a golfer with an average salary needs. 1 is the average of all golfers. */
const RATINGS: [number, string][] = [
  [4, 'fire'],
  [1.5, 'hot'],
  [0.6, 'warm'],
  [0.1, 'lukewarm'],
]

function rating(share: number, salary: number): string {
  const worth = (share * 13) / salary
  return RATINGS.find(([least]) => worth >= least)?.[1] ?? 'cold'
}
