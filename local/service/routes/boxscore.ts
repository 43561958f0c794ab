/*
 * Builds the box score of one matchup in one period, golfer by golfer, with the totals of the
 * viewed team's league. `boxscore` takes team and period from the path or the query, and
 * `reported` lowers the period to one that has a report. A single `Season` then supplies matchup,
 * standings and totals, and `teamPart` gives the fields that both lists of teams share. What
 * `beside` returns always concerns the requesting team, even when another team is viewed.
 */
import { Refusal, type Answer, type Ask, type Route, type Team, type World } from '../types'
import { currentPeriod, periodOf, reportPeriod } from '../world/calendar'
import { SLOTS, lineupOf } from '../world/lineups'
import { BENCHSAFE, beside, flag, golferRecord, ownerOf, pointsLines } from '../world/records'
import { resultOf } from '../world/scoring'
import { Season, isCovered, slotPoints } from '../world/standings'

export const routes: Route[] = [
  {
    method: 'GET',
    path: '/golf/razevivez/team/:team/boxscore',
    aliases: [
      '/golf/razevivez/team/:team/boxscore/:first',
      '/golf/razevivez/team/:team/boxscore/:first/:second',
      '/scripts/boxscore.cgi',
    ],
    needs: 'team',
    refuses: 'AD-',
    answer: boxscore,
  },
]

function boxscore({ parts, params, team }: Ask, world: World): Answer {
  // The address may name a period, a team, or both. A number with one or two digits is a period, a longer one is a
  // team.
  const given = [parts.first, parts.second].filter((part) => part !== undefined)
  // The parts are told apart by length, so their order doesn't matter: "3/1042" and "1042/3" both
  // mean period 3 of team 1042. The path wins over the query.
  const period = given.find((part) => /^\d{1,2}$/.test(part)) ?? params.get('week')
  const other = given.find((part) => /^\d{3,}$/.test(part)) ?? params.get('rteamid')
  // An unknown id gives undefined and is refused below. It doesn't fall back to the requesting
  // team.
  const viewed = other ? world.teams.get(other) : team!
  // Period 0 is falsy, so "no report" and "no such team" end in the same refusal.
  const week = viewed && reported(world, viewed, period)
  if (!week) throw new Refusal('Boxscore not available.', beside(world, team!))

  const season = new Season(world)
  return {
    ...beside(world, team!),
    boxscore: {
      week,
      playoffs: periodOf(world, week)!.round,
      team: season.matchup(viewed, week).map((one) => ({
        ...teamPart(season, one, week),
        ...season.standing(one, week),
        roster: roster(world, one, week),
      })),
    },
    league: {
      name: world.leagues.get(viewed.league ?? '')?.name ?? '',
      week,
      teams: season.leagueTeams(viewed, week).map((one) => ({
        ...teamPart(season, one, week),
        opponent: season.opponent(one, week),
      })),
    },
  }
}

/**
 * Returns the period whose report is sent. If the requested report isn't ready yet, this is an earlier one; before
 * the season it is 0.
 */
export function reported(world: World, team: Team, asked: string | null | undefined): number {
  const latest = reportPeriod(world, team)
  if (!asked) return latest
  const period = Number(asked)
  // With period 8 current and 7 the latest report, asking for 8 gives 7, 5 gives 5, and 9 gives 0.
  // Text that is no number also gives 0, because NaN fails the comparison.
  return periodOf(world, period) && period <= currentPeriod(world) ? Math.min(period, latest) : 0
}

/**
 * A week without a total is sent as "-", while a real total of 0 stays 0.
 */
function teamPart(season: Season, team: Team, period: number) {
  return {
    id: team.id,
    name: team.name,
    ...ownerOf(season.world, team),
    leagueid: team.league ?? undefined,
    total: season.week(team.id, period) ?? '-',
    status: '',
    disqualified: flag(team.disqualified.includes(period)),
  }
}

function roster(world: World, team: Team, period: number) {
  const lineup = lineupOf(world, team.id, period)
  // A golfer's place in the lineup decides his slot, so the rows follow `SLOTS` and an empty slot
  // keeps its row.
  return SLOTS.map((id, index) => {
    const golfer = lineup[index]
    if (!golfer) return { id, total: '-' }
    const result = resultOf(world, golfer, period)
    // The spread copies one level only: `status` is still the array from `golferRecord`, and the
    // push below changes it in place.
    const player = { ...golferRecord(world, golfer, period), stats: pointsLines(result) }
    const covered = isCovered(team, result)
    // The mark is sent twice, on the golfer here and on the slot below. A slot that isn't covered
    // has no `status` field.
    if (covered) player.status.push(BENCHSAFE)
    return {
      id,
      total: slotPoints(team, result) ?? '-',
      player,
      ...(covered && { status: [BENCHSAFE] }),
    }
  })
}
