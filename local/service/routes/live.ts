/*
 * Builds the live replies: golfers with their points, a team's matchup, a single tournament and
 * the standings. All but `golfers` pass their week through `scored`, which refuses a week that
 * isn't being scored. `onAir` and `isOnAir` decide whether a reply has the field `event`.
 * `liveGolfer`, `liveTournament` and `liveRow` translate records into this feed's field names, and
 * `teamsPart` adds the same lineups and scoreboard to matchup and tournament replies.
 */
import {
  Refusal,
  type Answer,
  type Ask,
  type Golfer,
  type Route,
  type Team,
  type Tournament,
  type World,
} from '../types'
import { DAY, currentPeriod, isScoring, periodOf, shortText } from '../world/calendar'
import { lineupOf } from '../world/lineups'
import { isOnAir } from '../world/play'
import { BENCHSAFE, flag, golferRecord, pointsLines, tournamentRecord, tournamentsOf } from '../world/records'
import { resultOf } from '../world/scoring'
import { changedAt } from '../world/changedAt'
import { Season, isCovered } from '../world/standings'
import { buddyTeams, placesFor, shownTeams } from './standings'

/** The live feeds, which the app loads while golfers play. Many fields have other names than in other replies. */
export const routes: Route[] = [
  { method: 'GET', path: '/javascript/liveplayers.cgi', needs: 'open', answer: golfers },
  {
    method: 'GET',
    path: '/javascript/livestats.cgi',
    needs: 'team',
    refuses: 'AD-',
    // The next route has the same address, and the first match answers. This one must therefore
    // stay in front and take only requests with `event`; the rest fall through to `matchup`.
    when: ({ params }) => params.has('event'),
    answer: tournament,
  },
  { method: 'GET', path: '/javascript/livestats.cgi', needs: 'team', refuses: 'ABDS-', answer: matchup },
  {
    method: 'GET',
    path: '/javascript/livestandings.cgi',
    needs: 'team',
    refuses: 'ABDS-',
    answer: standings,
  },
]

// ---------------------------------------------------------------- golfers

function golfers({ params }: Ask, world: World): Answer {
  // A missing week, 0 and text that is no number all fall back to the current period, whereas
  // `scored` refuses a number without a period.
  const week = Number(params.get('week')) || currentPeriod(world)
  const asked = params.get('playerid')
  // Without `playerid` all golfers are sent. An unknown id gives a list holding undefined, which
  // the next line empties, so the reply has no golfers but is no error.
  const shown = asked === null ? [...world.golfers.values()] : [world.golfers.get(asked)]
  const found = shown.filter((golfer) => golfer !== undefined)
  // For a single golfer, only tournaments with that golfer in the field count.
  const events = onAir(world, week).filter(({ field }) => asked === null || field.includes(asked))
  return {
    week,
    // The app takes the field `event` as a sign that a tournament is being played, so leave it out when none is. Don't
    // answer with an error: the golfer's page needs the other fields.
    ...(events.length > 0 && { event: events.map((event) => liveTournament(world, event)) }),
    player: found.map((golfer) => liveGolfer(world, golfer, week)),
  }
}

function onAir(world: World, period: number): Tournament[] {
  return tournamentsOf(world, period).filter((tournament) => isOnAir(world, tournament))
}

function liveGolfer(world: World, golfer: Golfer, period: number) {
  const { id, name, position, team, headline, status } = golferRecord(world, golfer.id, period)
  const result = resultOf(world, id, period)
  return {
    RPPLAYERID: id,
    NAME: name,
    POSITION: position,
    TEAMNAME: team,
    HEADLINE: headline,
    // Send no points before the golfer has started. Even "-" would make the app lock them, so that they can't be
    // traded.
    total: result?.total ?? undefined,
    protected: result?.protected,
    status,
    stats: pointsLines(result),
    option: [
      { name: 'Salary', value: golfer.salary },
      { name: 'Playoff Salary', value: golfer.playoffSalary },
    ],
    ...(golfer.photo && { detail: [{ NAME: 'Photo', VALUE: golfer.photo, SOURCE: 'SportsDirect' }] }),
  }
}

function liveTournament(world: World, tournament: Tournament) {
  // These fields come from the finished record, but the weather below comes from `tournament`
  // itself. Its entries are one day apart from the start: the third has index 2 and gets the date
  // two days later, always at 00:00.
  const { id, start, location, status, type, field, round } = tournamentRecord(world, tournament)
  return {
    EVENT_ID: id,
    START_DATE: start,
    LOCATION: location,
    STATUS: status,
    EVENT_TYPE: type,
    FIELD_TYPE: field,
    PLAYOFF_ROUND: String(round),
    weather: tournament.weather.map(({ type, temp, wind, direction }, index) => ({
      START_DATE: `${shortText(tournament.start + index * DAY).slice(0, 10)} 00:00`,
      TYPE: type,
      TEMPERATURE: temp,
      WIND_SPEED: wind,
      DIRECTION: direction,
    })),
  }
}

// ---------------------------------------------------------------- matchup, tournament

function matchup({ params, team }: Ask, world: World): Answer {
  const week = scored(world, params.get('week'), 'No live stats available.')
  const season = new Season(world)
  const viewed = viewedTeam(world, team!, params)
  // Joins the lineups of all teams in the matchup. Empty slots and repeated golfers are still in
  // here; `liveGolfers` removes them.
  const golfers = season.matchup(viewed, week).flatMap(({ id }) => lineupOf(world, id, week))
  const events = onAir(world, week)
  return {
    week,
    ...(events.length > 0 && {
      // If a tournament has a team in it, the app's lineup screen knows that scoring is in progress.
      event: events.map((event) => ({ ...liveTournament(world, event), team: [{ TEAMNAME: '-' }] })),
    }),
    player: liveGolfers(world, golfers, week),
    ...teamsPart(season, viewed, week),
  }
}

/**
 * Differs from `matchup` in two ways: `player` covers the tournament's whole field instead of the
 * lineups, and `event` is a single object instead of a list. A tournament that isn't on air still
 * gets an answer, without `event`.
 */
function tournament({ params, team }: Ask, world: World): Answer {
  const week = scored(world, params.get('week'), 'No live stats available.')
  // Only this week's tournaments are searched, so the id of one from another week is refused.
  const tournament = tournamentsOf(world, week).find(({ id }) => id === params.get('event'))
  if (!tournament) throw new Refusal('No live stats available.')
  return {
    week,
    ...(isOnAir(world, tournament) && { event: liveTournament(world, tournament) }),
    player: liveGolfers(world, tournament.field, week),
    ...teamsPart(new Season(world), viewedTeam(world, team!, params), week),
  }
}

/**
 * Returns the week to report or throws a refusal with the given text. The period's existence is
 * checked first, so `isScoring` is never asked about an unknown one. "abc" becomes NaN and is
 * refused too, if no period has that number.
 */
function scored(world: World, asked: string | null, otherwise: string): number {
  const week = asked ? Number(asked) : currentPeriod(world)
  if (!periodOf(world, week) || !isScoring(world, week)) throw new Refusal(otherwise)
  return week
}

/**
 * A missing or unknown `rteamid` silently gives the requesting team, whereas the box score refuses
 * an unknown team.
 */
function viewedTeam(world: World, team: Team, params: URLSearchParams): Team {
  return world.teams.get(params.get('rteamid') ?? '') ?? team
}

function liveGolfers(world: World, ids: string[], period: number) {
  // A golfer in both lineups is sent once, and empty slots are dropped: "12", "", "12", "7"
  // becomes "12", "7". The remaining ids must exist in `world.golfers`, or `liveGolfer` throws
  // when it reads the golfer.
  return [...new Set(ids)].filter(Boolean).map((id) => liveGolfer(world, world.golfers.get(id)!, period))
}

/**
 * `teams` holds only the matchup, with lineups, while `scoreboard` holds the totals of the
 * league's teams. A team without a total gets "-", and a total of 0 stays 0.
 */
function teamsPart(season: Season, viewed: Team, period: number) {
  const { world } = season
  return {
    teams: season.matchup(viewed, period).map((team) => ({
      teamid: team.id,
      disqualified: flag(team.disqualified.includes(period)),
      roster: lineupOf(world, team.id, period)
        .filter(Boolean)
        .map((golfer) => ({
          playerid: golfer,
          ...(isCovered(team, resultOf(world, golfer, period)) && { status: [BENCHSAFE] }),
        })),
    })),
    scoreboard: season.leagueTeams(viewed, period).map(({ id }) => ({
      teamid: id,
      total: season.week(id, period) ?? '-',
    })),
  }
}

// ---------------------------------------------------------------- standings

function standings({ params, team }: Ask, world: World): Answer {
  const asked = params.get('week')
  const week = scored(world, asked, 'No standings available.')
  const season = new Season(world)
  const events = onAir(world, week)
  // The choice depends on `asked`, not on `week`: a request without a week gets the league's
  // standings for the current period, and one that names a week gets the wider standings, even if
  // it is the current week. `others` is empty in the first case and holds `buddy` and `own` in the
  // second.
  const { updated, id, teams, ...others } = asked
    ? ofPeriod(season, team!, week, params.get('rleagueid'))
    : ofLeague(season, team!, week)
  return {
    week,
    ...(events.length > 0 && { event: events.map((event) => liveTournament(world, event)) }),
    standings: { id, week, updated, teams },
    ...others,
  }
}

function ofLeague(season: Season, team: Team, week: number) {
  const teams = season.leagueTeams(team, week).map((one) => {
    const { rank, divrank } = season.standing(one, week)
    return { ...liveRow(season, one, week), rank, divrank }
  })
  return { id: undefined, updated: changedAt(season.world, teams), teams }
}

function ofPeriod(season: Season, team: Team, week: number, asked: string | null) {
  // A requested id is looked up as a bowl; without one, the team's own bowl is used. There may be
  // none, and `id` is then undefined.
  const bowl = asked ? season.bowl(asked, week) : season.bowlOf(team, week)
  // `places` is a function that gives a team's places. The three parts below share it through
  // `row`, so their ranks are worked out in the same way.
  const places = placesFor(season, week, bowl)
  const row = (one: Team) => {
    // The names change here: `weekly` is sent as `weekrank` and `overall` as `rank`.
    const { weekly: weekrank, overall: rank } = places(one)
    return { ...liveRow(season, one, week), rank, weekrank }
  }
  const teams = shownTeams(season, week, bowl).map(row)
  // Without a buddy group the list is empty, but the field is still sent.
  const buddy = { teams: buddyTeams(season.world, team)?.teams.map(row) ?? [] }
  // Built separately, so the requesting team gets its row whether or not `teams` contains it.
  const own = { ...row(team), leagueid: team.league ?? undefined }
  return { id: bowl?.id, updated: changedAt(season.world, { teams, buddy, own }), teams, buddy, own }
}

/**
 * A week without a total is sent as 0 here, not as "-" like in the scoreboard.
 */
function liveRow(season: Season, team: Team, week: number) {
  const { wins, losses, ties } = season.record(team, week)
  return {
    teamid: team.id,
    name: team.name,
    weektotal: season.week(team.id, week) ?? 0,
    total: season.total(team.id, week),
    wins,
    losses,
    ties,
  }
}
