import { createRouter } from '../router'
import { routes } from '../routes/index'
import type { World } from '../types'
import { currentPeriod, isScoring, lineupPeriod, reportPeriod, tradingPeriod } from '../world/calendar'
import { sharingTables } from '../world/standings'
import type { Body, Fields } from './client'

const URL = '/golf/razevivez'
const router = createRouter(routes)

/** Returns functions that send requests to the service without HTTP. Fields that are `undefined` aren't sent. */
export function asker(world: World, token: string) {
  const ask = (method: string, path: string, fields: Fields): Body => {
    const params = new URLSearchParams({ a: token })
    for (const [name, values] of Object.entries(fields)) {
      for (const value of [values].flat()) params.append(name, String(value))
    }
    return router({ method, path, params, headers: {} }, world)?.body
  }
  return {
    get: (path: string, fields: Fields = {}) => ask('GET', path, fields),
    post: (path: string, fields: Fields) => ask('POST', path, fields),
  }
}

/** Reads all replies of a season, for every team. Returns all contradictions between replies and all wrong sums. */
export function audit(world: World): string[] {
  return sharingTables(() => read(world))
}

function read(world: World): string[] {
  const giveBack = takeAllTeams(world)
  const { get } = asker(world, AUDITOR)
  const facts = new Facts()
  readGolfers(facts, get)
  for (const { number } of world.periods) readTournaments(facts, get, number, world)
  readSummaries(facts, get, world)
  const scored = world.periods.filter(({ number }) => isScoring(world, number))
  for (const [id, team] of world.teams) {
    const report = reportPeriod(world, team)
    readRoster(facts, get, id, world)
    readMatchups(facts, get, id, report)
    if (report) readBoxscore(facts, get, id, report)
    if (report) readStandings(facts, get, id, report)
    for (const { number } of scored) readLiveMatchup(facts, get, id, number)
    for (const { number } of scored)
      readLiveStandings(facts, get, id, number, number === currentPeriod(world))
  }
  giveBack()
  return facts.disagreements
}

type Get = ReturnType<typeof asker>['get']

const AUDITOR = 'auditor'

function takeAllTeams(world: World): () => void {
  const teams = [...world.teams.values()]
  const before = teams.map(({ member, code }) => ({ member, code }))
  const [member] = world.members.keys()
  world.tokens.set(AUDITOR, { text: AUDITOR, member: member!, ended: false })
  for (const team of teams) Object.assign(team, { member, code: 'C' })
  return () => {
    for (const [index, team] of teams.entries()) Object.assign(team, before[index])
    world.tokens.delete(AUDITOR)
  }
}

// ---------------------------------------------------------------- comparing replies

/** Remembers what the first reply says about a golfer or team, and lists later replies that contradict it. */
class Facts {
  readonly disagreements: string[] = []
  private known = new Map<string, { value: string; where: string }>()
  private heard = new Set<string>()

  /** Returns only the rows that this function hasn't returned before. Most rows appear in the lists of many teams. */
  news(list: string, rows: Body[]): Body[] {
    return rows.filter((row) => {
      const words = `${list}: ${JSON.stringify(row)}`
      return !this.heard.has(words) && this.heard.add(words)
    })
  }

  /**
   * Compares these fields with what earlier replies said about the same golfer or team. Fields that are `undefined`
   * are ignored.
   */
  tell(about: string, fields: Record<string, unknown>, where: string): void {
    for (const [field, said] of Object.entries(fields)) {
      if (said === undefined) continue
      const value = typeof said === 'object' ? JSON.stringify(said) : String(said)
      const key = `${field} of ${about}`
      const before = this.known.get(key)
      if (!before) this.known.set(key, { value, where })
      else if (before.value !== value) {
        this.disagreements.push(`${key}: ${before.value} in ${before.where}, ${value} in ${where}`)
      }
    }
  }
}

function tellGolfer(facts: Facts, golfer: Body, period: number, where: string): void {
  const { id, name, salary, photo, status, headline, total, stats } = golfer
  const own = status.filter((entry: Body) => entry.name !== 'Benchsafe')
  facts.tell(`golfer ${id}`, { name, salary, photo: photo.split('/').at(-1), status: own }, where)
  facts.tell(`golfer ${id} in ${period}`, { headline, points: total, ...(stats && pointsIn(stats)) }, where)
}

/** Adds up a golfer's points, without those that count only with Benchsafe. */
function pointsIn(lines: Body[]) {
  const counted = lines.filter((line) => !line.protected)
  return { points: counted.length ? sum(counted.map(({ value }) => value)) : '-' }
}

function tellTournament(facts: Facts, { id, start, location, status }: Body, where: string): void {
  if (id) facts.tell(`tournament ${id}`, { start, location, status }, where)
}

function tellTeam(facts: Facts, team: Body, period: number, where: string): void {
  const { id, name, leagueid, first, last, opponent, wins, losses, ties } = team
  facts.tell(`team ${id}`, { name, leagueid, owner: first && `${first} ${last}` }, where)
  facts.tell(
    `team ${id} in ${period}`,
    { opponent, record: ties === undefined ? ties : [wins, losses, ties] },
    where,
  )
  if (!opponent) return
  facts.tell(`team ${opponent} in ${period}`, { opponent: id }, where)
  if (opponent === id) facts.disagreements.push(`team ${id} plays itself in ${where}`)
}

function sum(points: unknown[]): number {
  return points.reduce((all: number, one) => all + (one === '-' ? 0 : Number(one)), 0)
}

// ---------------------------------------------------------------- golfers, tournaments

function readGolfers(facts: Facts, get: Get): void {
  const list = get(`${URL}/player`, { limit: 0 }).player
  const pages = list.map(({ id }: Body) => get(`${URL}/player/${id}`))
  for (const [index, { player, stats, schedule, ratio }] of pages.entries()) {
    const where = `page of golfer ${player.id}`
    const latest = stats[0]?.id ?? 0
    if (latest) facts.tell('season', { period: latest }, where)
    for (const golfer of [player, list[index]]) tellGolfer(facts, golfer, latest, where)
    for (const { id, total, headline, details, event } of stats) {
      const points = total === '' ? '-' : total
      facts.tell(`golfer ${player.id} in ${id}`, { headline, points }, where)
      facts.tell(`golfer ${player.id} in ${id}`, pointsIn(details), `lines of the ${where}`)
      for (const one of event) tellTournament(facts, one, where)
    }
    for (const event of schedule.event) tellTournament(facts, event, where)
    if (stats.length && ratio.week) {
      const points = ratio.lastweek === '' ? '-' : ratio.lastweek
      facts.tell(`golfer ${player.id} in ${ratio.week}`, { points }, 'rating')
    }
    facts.tell('rating', { week: ratio.week, best: ratio.leader?.total, average: ratio.average }, where)
  }
  readRating(facts, pages)
}

/** Checks a golfer's rating, which compares their points with the best golfer and with the average. */
function readRating(facts: Facts, pages: Body[]): void {
  const { week } = pages[0].ratio
  const points = pages
    .flatMap(({ stats }) => stats.filter(({ id }: Body) => id === week))
    .filter(({ total, headline }) => total !== '' && !/^(WD|$)/.test(headline))
    .map(({ total }) => total)
  if (!points.length) return
  const average = Math.round(sum(points) / points.length)
  facts.tell('rating', { best: Math.max(...points), average }, 'records of the golfers')
}

function readTournaments(facts: Facts, get: Get, period: number, world: World): void {
  for (const listed of get(`${URL}/schedule/${period}`).event ?? []) {
    const { event, player = [] } = get(`${URL}/schedule/${period}/${listed.id}`)
    for (const one of [listed, event]) tellTournament(facts, one, `schedule of ${period}`)
    if (period > currentPeriod(world)) continue
    for (const golfer of player) tellGolfer(facts, golfer, period, `tournament ${event.id}`)
  }
}

// ---------------------------------------------------------------- one team

function readSummaries(facts: Facts, get: Get, world: World): void {
  const latest = [get('/scripts/registerform.cgi').game.scoring].flat().at(-1)
  if (latest) facts.tell('season', { period: latest.PERIOD }, 'game record')
  const [owner] = world.members.keys()
  for (const team of get(`/myaccount/40-${owner}-${AUDITOR}.xml`).teams) {
    tellTeam(facts, { ...team, ...team.record }, team.week, 'team statistics')
    if (!team.week) continue
    facts.tell('season', { period: team.week }, 'team statistics')
    const { points, rank } = team
    const figures = {
      points: points.week,
      season: points.total,
      place: rank.league,
      divisionPlace: rank.division,
    }
    facts.tell(`team ${team.id} in ${team.week}`, figures, 'team statistics')
  }
}

function readRoster(facts: Facts, get: Get, id: string, world: World): void {
  const where = `roster of ${id}`
  const { team, messages } = get(`${URL}/team/${id}/mock`)
  facts.tell(`team ${id}`, { messages }, where)
  if (!team) return
  const current = currentPeriod(world)
  const period = lineupPeriod(world)
  tellTeam(facts, team, period, where)
  const slots = team.roster.filter(({ player }: Body) => player)
  for (const { player } of slots) tellGolfer(facts, player, current, where)
  facts.tell(`team ${id} in ${period}`, { lineup: slots.map(({ player }: Body) => player.id) }, where)

  const isTrading = tradingPeriod(world) !== null
  for (const { player, locked } of slots) {
    const [live] = get('/javascript/liveplayers.cgi', { week: period, playerid: player.id }).player
    facts.tell(`golfer ${player.id}`, { locked }, where)
    facts.tell(
      `golfer ${player.id}`,
      { locked: isTrading && (live.total ?? live.protected) !== undefined },
      'live feed',
    )
  }
}

function readMatchups(facts: Facts, get: Get, id: string, report: number): void {
  const where = `matchups of ${id}`
  const { matchups, latest } = get(`${URL}/team/${id}/matchup`)
  for (const { period, total, opponent } of matchups) {
    tellTeam(facts, { id, opponent: opponent?.id ?? '' }, period, where)
    facts.tell(`team ${id} in ${period}`, { points: total }, where)
    if (!opponent) continue
    tellTeam(facts, opponent, period, where)
    facts.tell(`team ${opponent.id} in ${period}`, { points: opponent.total }, where)
  }
  if (!report) return
  const count = (result: string) => matchups.filter((one: Body) => one.result === result).length
  const played = matchups.filter(({ total }: Body) => total !== undefined)
  const ofSeason = played.filter(({ period }: Body) => period > 18 === report > 18)
  const totals = (list: Body[]) => sum(list.map(({ total }) => total))
  facts.tell(
    `team ${id} in ${report}`,
    { record: [count('Win'), count('Loss'), count('Tie')], season: totals(ofSeason), all: totals(played) },
    where,
  )
  facts.tell(`team ${id} in ${report}`, { all: latest.total }, `latest of the ${where}`)
}

// ---------------------------------------------------------------- reports

function readBoxscore(facts: Facts, get: Get, id: string, period: number): void {
  const where = `boxscore of ${id}`
  const { boxscore, league, messages } = get(`${URL}/team/${id}/boxscore`)
  facts.tell(`team ${id}`, { messages }, where)
  facts.tell('reports', { period: boxscore.week }, where)
  facts.tell(`team ${id} in ${period}`, { rivals: league.teams.map((team: Body) => team.id).sort() }, where)
  for (const team of facts.news('boxscore', [...boxscore.team, ...league.teams])) {
    tellTeam(facts, team, period, where)
    facts.tell(`team ${team.id} in ${period}`, { points: sum([team.total]), place: team.rank }, where)
  }
  for (const { id, roster, disqualified } of boxscore.team) {
    const slots = roster.filter(({ player }: Body) => player)
    const points = disqualified === 'Y' ? 0 : sum(roster.map(({ total }: Body) => total))
    const lineup = slots.map(({ player }: Body) => player.id)
    facts.tell(`team ${id} in ${period}`, { points, lineup }, `slots of the ${where}`)
    for (const { player, total, status = [] } of slots) {
      tellGolfer(facts, player, period, where)
      // If Benchsafe covers this place in the lineup, the substitute's points count.
      const counts = status.length ? (player.protected ?? player.total) : player.total
      const marks = player.status.filter(({ name }: Body) => name === 'Benchsafe')
      facts.tell(`slot of ${player.id} in the ${where}`, { total, status }, 'the slot')
      facts.tell(`slot of ${player.id} in the ${where}`, { total: counts, status: marks }, 'its golfer')
    }
  }
}

function readStandings(facts: Facts, get: Get, id: string, period: number): void {
  const league = get(`${URL}/team/${id}/standings`)
  const all = get(`${URL}/team/${id}/week`)
  const tellRow = (row: Body, where: string) => {
    tellTeam(facts, { ...row, opponent: row.opponent ?? '' }, period, where)
    const { week: points, total: season, divrank: divisionPlace, streak, playoffid } = row
    facts.tell(`team ${row.id} in ${period}`, { points, season, divisionPlace, streak, playoffid }, where)
  }
  for (const { standings, messages } of [league, all]) {
    facts.tell(`team ${id}`, { messages }, `standings of ${id}`)
    facts.tell('reports', { period: standings.week }, `standings of ${id}`)
  }
  for (const row of facts.news('league', league.standings.teams)) {
    tellRow(row, `league standings of ${id}`)
    facts.tell(`team ${row.id} in ${period}`, { place: row.rank }, `league standings of ${id}`)
  }
  const bowl = all.standings.id
  const listed = [...all.standings.teams, ...(all.buddies?.teams ?? []), all.individual]
  for (const row of facts.news(`week of ${bowl}`, listed)) {
    tellRow(row, `weekly standings of ${id}`)
    const place = bowl && row.playoffid === bowl ? 'place' : 'weekPlace'
    facts.tell(
      `team ${row.id} in ${period}`,
      { [place]: row.rank, seasonPlace: row.overall },
      `weekly standings of ${id}`,
    )
  }
  const places = all.standings.teams.map((row: Body) => (period > 18 && !bowl ? row.overall : row.rank))
  facts.tell(`list for ${id}`, { order: places }, 'weekly standings')
  facts.tell(`list for ${id}`, { order: places.toSorted((a: number, b: number) => a - b) }, 'order of places')
}

// ---------------------------------------------------------------- live feeds

function readLiveMatchup(facts: Facts, get: Get, id: string, period: number): void {
  const where = `live matchup of ${id}`
  const {
    player,
    teams,
    scoreboard,
    event = [],
  } = get('/javascript/livestats.cgi', { team: id, week: period })
  for (const one of player) tellGolfer(facts, golferIn(one), period, where)
  for (const one of event) tellTournament(facts, tournamentIn(one), where)
  for (const { teamid, roster } of teams) {
    const lineup = roster.map(({ playerid }: Body) => playerid)
    facts.tell(`team ${teamid} in ${period}`, { lineup }, where)
    const listed = lineup.filter((golfer: string) => player.some((one: Body) => one.RPPLAYERID === golfer))
    facts.tell(`team ${teamid} in ${period}`, { lineup: listed }, `golfers of the ${where}`)
  }
  for (const { teamid, total } of scoreboard) {
    facts.tell(`team ${teamid} in ${period}`, { points: sum([total]) }, where)
  }
  const rivals = scoreboard.map(({ teamid }: Body) => teamid).sort()
  facts.tell(`team ${id} in ${period}`, { rivals }, where)
}

function golferIn(live: Body) {
  const { RPPLAYERID, NAME, HEADLINE, total = '-', stats, status, option, detail } = live
  const photo = detail?.[0].VALUE ?? ''
  return {
    id: RPPLAYERID,
    name: NAME,
    headline: HEADLINE,
    total,
    stats,
    status,
    photo,
    salary: option[0].value,
  }
}

function tournamentIn({ EVENT_ID, START_DATE, LOCATION, STATUS }: Body) {
  return { id: EVENT_ID, start: START_DATE, location: LOCATION, status: STATUS }
}

function readLiveStandings(facts: Facts, get: Get, id: string, period: number, isLatest: boolean): void {
  const tellRow = (row: Body, places: object, where: string) => {
    const { teamid, name, leagueid, weektotal, total, wins, losses, ties } = row
    tellTeam(facts, { id: teamid, name, leagueid, wins, losses, ties }, period, where)
    facts.tell(`team ${teamid} in ${period}`, { points: weektotal, season: total, ...places }, where)
  }
  const all = get('/javascript/livestandings.cgi', { team: id, week: period })
  const bowl = all.standings.id
  const listed = [...all.standings.teams, ...all.buddy.teams, all.own]
  for (const row of facts.news(`live week ${period} of ${bowl}`, listed)) {
    const isInBowl = bowl && all.standings.teams.some(({ teamid }: Body) => teamid === row.teamid)
    const place = isInBowl ? 'place' : 'weekPlace'
    tellRow(row, { seasonPlace: row.rank, [place]: row.weekrank }, `live weekly standings of ${id}`)
  }
  if (!isLatest) return
  const league = get('/javascript/livestandings.cgi', { team: id })
  for (const row of facts.news('live league', league.standings.teams)) {
    tellRow(row, { place: row.rank, divisionPlace: row.divrank }, `live league standings of ${id}`)
  }
}
