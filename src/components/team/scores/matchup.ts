import { noteChange, type Changes } from '@/app/markChanged'
import { sameId } from '@/app/readers'
import type { LiveFeed } from '@/components/live/liveRecord'
import { blankRoster } from '@/components/team/lineupRecord'
import { includesTeam, lineOf, pairUp, rearrange, type ScoreLine } from '@/components/team/period/scoreboard'
import type { Followed } from '@/components/team/period/useLiveFeed'
import type { BoxscoreReport, LeagueTeam, MatchupTeam, ScoredTeam } from './boxscoreRecord'
import { followLineup, lineupOf, totalOf } from './lineups'

/**
 * A matchup and its league on the screen. `teams` and `lines` share their team records, so that a change shows in
 * both.
 */
export interface Matchup {
  /** The home team comes first. In the playoffs there is only one team. */
  teams: MatchupTeam[]
  /** All matchups of the league. The one whose leader has most points comes first. */
  lines: ScoreLine<ScoredTeam>[]
}

type Report = Pick<BoxscoreReport, 'boxscore' | 'league'>

export const points = ({ total }: ScoredTeam) => total

/** Orders the league's matchups again after points have changed. */
export const reorder = (lines: Matchup['lines']) => rearrange(lines, points)

/** Turns a report into the data of a screen. It copies the records, because the originals are in the cache. */
export function readMatchup({ boxscore, league }: Report): Matchup {
  const all = league?.teams ?? []
  const teams = (boxscore?.team ?? []).map((team) => ownTeam(team, all))
  const places = Math.max(...teams.map(({ roster }) => roster?.length ?? 0), 0)
  for (const team of teams) if (places) team.roster ??= blankRoster().slice(0, places)

  const lines = pairUp(
    all.map((team): ScoredTeam => teams.find(({ id }) => sameId(id, team.id)) ?? { ...team }),
    points,
  )
  const isListed = teams.some(({ id }) => lines.some((line) => includesTeam(line, id)))
  if (teams.length && !isListed) lines.push(...reorder([lineOf<ScoredTeam>([...teams])]))
  return { teams, lines }
}

function ownTeam(team: MatchupTeam, league: LeagueTeam[]): MatchupTeam {
  const known = league.find(({ id }) => sameId(id, team.id))
  const reported = Object.fromEntries(Object.entries(team).filter(([, value]) => value || value === 0))
  const roster = team.roster?.map((slot) => ({ ...slot, ...(slot.player && { player: { ...slot.player } }) }))
  const total = team.disqualified ? 0 : (team.total ?? totalOf(roster))
  return { ...known, ...reported, disqualified: team.disqualified, roster, total } as MatchupTeam
}

/** Writes a live feed into the matchup on the screen. */
export function followMatchup(shown: Matchup, feed: LiveFeed, isPlayed: boolean): Followed {
  const changes: Changes = new Map()
  const isShown = ({ teamid }: { teamid: unknown }) => shown.teams.some(({ id }) => sameId(id, teamid))
  // Without the points of the league, or with another team, the feed doesn't match the report on the screen. A team
  // without a league has a single row.
  let matches = (feed.scoreboard.length > 0 || shown.lines.length < 2) && feed.teams.every(isShown)

  const golfers = new Map(feed.player.map((golfer) => [String(golfer.id), golfer]))
  for (const team of shown.teams) {
    const liveRoster = feed.teams.find(({ teamid }) => sameId(teamid, team.id))?.roster ?? []
    // If the feed has no lineup, keep the one on the screen.
    const lineup = liveRoster.length ? liveRoster : lineupOf(team)
    if (!followLineup(team, lineup, golfers, isPlayed, changes) || lineup.length > liveRoster.length)
      matches = false
  }

  const league = shown.lines.flatMap(({ teams }) => teams)
  for (const { teamid, total } of feed.scoreboard.filter((one) => !isShown(one))) {
    const team = league.find(({ id }) => sameId(id, teamid))
    if (!team) matches = false
    else {
      // The server sends no points for a team whose tournament was postponed. Its former points don't count any more.
      noteChange(changes, team, team.total, total)
      team.total = total
    }
  }

  if (changes.size) shown.lines = reorder(shown.lines)
  return { changes, matches }
}
