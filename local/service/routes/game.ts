/*
 * Describes the game with its registration offers and time windows, lists a member's teams, and
 * returns one team's roster. The windows are chosen by the world's own clock and pass through
 * `span`, which turns their times into text. `statistics` needs no sign-in on its route, so it
 * checks the token from the path itself before it reads any team.
 */
import { HIGH_STAKES, limits, terms } from '../data/catalogue'
import { Refusal, type Answer, type Ask, type Period, type Route, type Window, type World } from '../types'
import { findToken } from '../world/accounts'
import {
  ROUNDS,
  SEASON,
  currentPeriod,
  isOpen,
  lineupPeriod,
  nextSeason,
  now,
  registrationWindow,
  text,
  upgradeWindow,
} from '../world/calendar'
import { GAME, beside, rosterRecord, teamRecord, teamsOf } from '../world/records'
import { NOBODY, lineupOf } from '../world/lineups'
import { Season } from '../world/standings'
import { offers } from './ordering'

export const routes: Route[] = [
  { method: 'GET', path: '/scripts/registerform.cgi', needs: 'open', answer: game },
  { method: 'GET', path: '/myaccount/:game-:member-:token.xml', needs: 'open', answer: statistics },
  { method: 'GET', path: '/golf/razevivez/team/:team/mock', needs: 'team', answer: roster },
]

// ---------------------------------------------------------------- game record

function game(_: Ask, world: World): Answer {
  if (world.scene === 'canceled') return {}
  return {
    game: {
      id: Number(GAME),
      name: 'QOR Razevi Vez',
      sport: 'Golf',
      season: SEASON,
      rounds: ROUNDS,
      url: '/golf/razevivez',
      league: 'vurazov',
      leagueId: 7,
      options: [
        { name: 'Registration Limit', value: limits.teams },
        { name: 'Registration Limit: Basic', value: limits.basic },
      ],
      registration: registration(world),
      ...calendar(world),
      upgrade: span(upgradeWindow(world)),
    },
  }
}

/**
 * Returns undefined while there is no registration window, so the game record then carries no
 * offers. The package `HIGH_STAKES` is listed only while the switch `highStakes` is on.
 */
function registration(world: World) {
  const window = registrationWindow(world)
  if (!window) return undefined
  const { highStakes, promos } = world.switches
  return {
    ...span(window),
    CHANGE_TEAM: text(window.picks),
    packages: offers('entry', 'pass').filter(({ sku }) => highStakes || sku !== HIGH_STAKES),
    addons: offers('protection'),
    trades: offers('trades'),
    ...terms,
    promos,
  }
}

/**
 * Returns when lineups can be changed and when scores are counted: the current or last time of each, and the next
 * one.
 */
function calendar(world: World) {
  const at = now(world)
  // The searches below need the periods in order of their start, so next season goes last. It may
  // be null and is then dropped.
  const periods = [...world.periods, nextSeason(world)].filter((period) => period !== null)
  // Only the start is checked, so between two windows this remains the one that has just closed.
  const trading = periods.findLast((period) => period.trading.start <= at)
  const next = periods.find((period) => period.trading.start > at)
  // Scoring windows can overlap. Two or more open ones are sent as a list, otherwise a single
  // object is sent.
  const scored = periods.filter((period) => isOpen(period.scoring, at)).map(scoring)
  // Covers the gaps: if scoring runs on days 1 to 4 and 8 to 11, then on day 6 `scored` is empty,
  // `last` is the first period and `upcoming` the second.
  const last = periods.findLast((period) => period.scoring.start <= at)
  const upcoming = periods.find((period) => period.scoring.start > at)
  return {
    trading: trading && tradingWindow(trading),
    next: next && tradingWindow(next),
    scoring: scored.length > 1 ? scored : last && scoring(last),
    upcoming: upcoming && scoring(upcoming),
  }
}

/**
 * Round 0 is sent as "-" here, whereas `scoring` leaves its playoff field out.
 */
function tradingWindow({ trading, number, round, free }: Period) {
  return { ...span(trading), PERIOD: String(number), playoffs: round || '-', ...(free && { FREE: 'Y' }) }
}

function scoring({ scoring, number, round }: Period) {
  return { ...span(scoring), PERIOD: String(number), ...(round > 0 && { PLAYOFFS: 'Y' }) }
}

function span({ start, end }: Window) {
  return { START_DATE: text(start), END_DATE: text(end) }
}

// ---------------------------------------------------------------- the member's teams

function statistics({ parts }: Ask, world: World): Answer {
  const token = findToken(world, parts.token)
  const member = world.members.get(Number(parts.member))
  // `token?.ended !== false` refuses a missing token as well as an ended one. The token must also
  // belong to the member in the path, or one member's token would open another's teams. All these
  // cases get the same answer.
  if (!member || member.deleted || token?.ended !== false || token.member !== member.id) {
    return { raw: { current: text(now(world)), error: 'Access denied.' }, status: 403 }
  }
  const season = new Season(world)
  // This is 0 before the season, and the teams are then sent without a summary.
  const period = currentPeriod(world)
  return {
    announcement: world.announcement,
    teams: teamsOf(world, member).map((team) => ({
      ...teamRecord(world, team),
      ...(period > 0 && season.summary(team, period)),
    })),
  }
}

function roster({ team }: Ask, world: World): Answer {
  const others = beside(world, team!)
  // `NOBODY` is compared by identity, so only that very constant counts as having no roster;
  // another array with equal contents doesn't.
  if (lineupOf(world, team!.id, lineupPeriod(world)) === NOBODY) throw new Refusal('No roster.', others)
  // The app's lineup screen expects the announcement inside the team's record.
  return { ...others, team: { ...rosterRecord(world, team!), announcement: others.announcement } }
}
