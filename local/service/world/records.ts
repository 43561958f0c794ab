import type { Golfer, Member, Period, Team, Tournament, World } from '../types'
import { DAY, currentPeriod, isScoring, lineupPeriod, periodOf, shortText, tradingPeriod } from './calendar'
import { SLOTS, lineupOf } from './lineups'
import { finishedAt, roundOf, statusOf as tournamentStatus } from './play'
import { resultOf, type Result } from './scoring'
import { isCovered, wonCap } from './standings'

/** Builds the records that replies contain. All routes use these functions, so that their replies agree. */

export const GAME = '40'
const PHOTOS = '/golf/images/playerphotos/7/thumb/'

export function memberRecord(member: Member) {
  const { id, number, email, first, last, pass } = member
  return {
    id,
    memberid: number,
    email,
    firstname: first,
    lastname: last,
    address: {
      address: member.address,
      city: member.city,
      state: member.state,
      postalcode: member.postalcode,
      country: member.country,
      homephone: member.phone,
    },
    messages: { league: member.league, qor: member.mail },
    seasonpass: flag(!!pass),
    trades: member.trades,
    fantasybucks: member.fantasybucks,
    ...(pass && {
      subscription: [
        {
          name: 'Season Pass',
          active: 'Y',
          renew: flag(pass.renew),
          expires: shortText(pass.expires).slice(0, 10),
        },
      ],
    }),
    hint: member.question,
    ...(member.reviewer && { reviewer: true }),
  }
}

export function teamsOf(world: World, member: Member): Team[] {
  return [...world.teams.values()].filter((team) => team.member === member.id)
}

export function teamRecord(world: World, team: Team) {
  const cap = capOf(world, team)
  return {
    id: team.id,
    name: team.name,
    game: GAME,
    ...(team.league && { leagueid: team.league }),
    ...(team.code && { code: team.code }),
    protected: flag(team.protected),
    seasonpass: flag(team.enteredWithPass),
    tradecerts: team.certificates,
    ...(cap !== null && { razevivez: cap.toFixed(1) }),
  }
}

/** Returns the name of a team's owner, as other members see it. */
export function ownerOf(world: World, team: Team): { first: string; last: string } {
  const { first, last } = world.members.get(team.member ?? 0) ?? team
  return { first, last }
}

/** Returns a team's salary cap, or null if it has the usual one. */
export function capOf(world: World, team: Team): number | null {
  return team.cap ?? wonCap(world, team)
}

// ---------------------------------------------------------------- golfers

interface StatusEntry {
  name: string
  headline?: string
}

export function golferRecord(world: World, id: string, period = currentPeriod(world)) {
  const golfer = world.golfers.get(id)!
  const result = resultOf(world, id, period)
  return {
    id,
    name: golfer.name,
    salary: golfer.salary,
    photo: golfer.photo && PHOTOS + golfer.photo,
    position: 'G',
    team: '-',
    headline: result?.headline ?? '',
    status: statusOf(world, golfer),
    ...(period > 0 && { total: result?.total ?? '-' }),
    ...(result?.protected !== undefined && { protected: result.protected }),
  }
}

/**
 * Returns what the app shows beside a golfer's name: injury, week off and news. Always the current ones, even in
 * replies about an earlier period.
 */
export function statusOf(world: World, { id, injury, news }: Golfer): StatusEntry[] {
  const period = world.periods[Math.max(currentPeriod(world), 1) - 1]!
  const coming = isScoring(world, period.number) ? period : world.periods[lineupPeriod(world) - 1]!
  return [
    ...(injury ? [{ name: 'Injured', headline: injury }] : []),
    ...(plays(world, id, coming) ? [] : [{ name: 'Bye' }]),
    ...(news ? [{ name: 'News', headline: news }] : []),
  ]
}

function plays(world: World, id: string, period: Period): boolean {
  return period.tournaments.some((tournament) => world.tournaments.get(tournament)!.field.includes(id))
}

/**
 * Returns the lines that explain a golfer's points. If Benchsafe counts a substitute instead, a second line has the
 * substitute's points.
 */
export function pointsLines(result: Result | undefined) {
  if (!result || result.total === null) return []
  const line = { name: 'Points', abbr: 'Points', value: result.total, ...(result.live && { live: 'Y' }) }
  if (result.protected === undefined) return [line]
  return [line, { name: 'Benchsafe', abbr: 'Benchsafe', value: result.protected, protected: 'Y' }]
}

// ---------------------------------------------------------------- tournaments

const WEEKDAYS = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat']

/**
 * Returns a tournament as the app expects it. The app identifies it by `start` and `location`, so these must be the
 * same in all replies.
 */
export function tournamentRecord(world: World, tournament: Tournament) {
  const finished = finishedAt(world, tournament)
  return {
    id: tournament.id,
    start: shortText(tournament.start),
    location: tournament.name,
    status: tournamentStatus(world, tournament),
    period: tournament.period,
    type: tournament.type,
    field: String(tournament.field.length),
    round: roundOf(world, tournament),
    ...(finished !== null && { finished: shortText(finished) }),
    weather: tournament.weather.map((weather, index) => ({
      day: WEEKDAYS[new Date(tournament.start + index * DAY).getUTCDay()],
      ...weather,
    })),
  }
}

export function tournamentsOf(world: World, period: number): Tournament[] {
  return (periodOf(world, period)?.tournaments ?? []).map((id) => world.tournaments.get(id)!)
}

// ---------------------------------------------------------------- lineups

export const BENCHSAFE: StatusEntry = { name: 'Benchsafe' }

/** True if the golfer has started to play and can't be traded any more. */
export function isLocked(world: World, golfer: string, period: number): boolean {
  return typeof resultOf(world, golfer, period)?.total === 'number'
}

/** Returns a team with the six golfers of its lineup. */
export function rosterRecord(world: World, team: Team) {
  const period = lineupPeriod(world)
  const lineup = lineupOf(world, team.id, period)
  const isOpen = tradingPeriod(world)?.number === period
  const roster = SLOTS.map((id, index) => {
    const golfer = lineup[index]
    if (!golfer) return { id, locked: false, position: 'G' }
    const player = golferRecord(world, golfer)
    if (isCovered(team, resultOf(world, golfer, period))) player.status.push(BENCHSAFE)
    return { id, locked: isOpen && isLocked(world, golfer, period), position: 'G', player }
  })
  return { ...teamRecord(world, team), roster }
}

// ---------------------------------------------------------------- fields of all reports

/** Returns the fields that all reports about a team contain: the announcement and the number of league messages. */
export function beside(world: World, team: Team) {
  return { announcement: world.announcement, messages: counts(world, team.id) }
}

/** Counts a team's league messages. */
export function counts(world: World, teamId: string) {
  const board = world.messages.filter(({ team, deleted }) => team === teamId && !deleted)
  return { total: board.length, unread: board.filter(({ read }) => !read).length }
}

export function flag(value: boolean): 'Y' | 'N' {
  return value ? 'Y' : 'N'
}
