import { usePlace } from '@/app/usePlace'

/** The controller of a golfer's page that was opened from the list of all golfers or from a team's tab. */
export function PlayerCtrl() {
  const { address, state } = usePlace()
  /** Finds the team and the tab in the address, if the page was opened there. */
  const inTeam = /^(\/member\/team\/[^/]+)\/(\w+)/.exec(address)
  const tabs: Record<string, string> = { roster: 'roster', scores: 'boxscore', reports: 'standings' }
  return {
    back: inTeam ? `${inTeam[1]}/${tabs[inTeam[2]!]}` : '/member/players/all',
    hasSearch: !['member.team.boxscore-player-news', 'member.team.standings-player'].includes(state),
  }
}
