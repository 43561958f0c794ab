import { usePlace } from '@/app/usePlace'

/** The controller of a golfer's page that was opened from the list of all golfers or from a team's tab. */
export function PlayerCtrl() {
  const { address, state } = usePlace()
  /** Matches if the page was opened from a team's tab. The groups are the team's address and the name of the tab. */
  const inTeam = /^(\/member\/team\/[^/]+)\/(\w+)/.exec(address)
  const tabs: Record<string, string> = { roster: 'roster', scores: 'boxscore', reports: 'standings' }
  return {
    back: inTeam ? `${inTeam[1]}/${tabs[inTeam[2]!]}` : '/member/players/all',
    hasSearch: !['member.team.boxscore-player-news', 'member.team.standings-player'].includes(state),
  }
}
