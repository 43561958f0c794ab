import { usePlace } from '@/app/usePlace'

/** A golfer's page, opened from the list of all golfers or from a tab of a team. */
export function PlayerCtrl() {
  const { address, state } = usePlace()
  /** The address without the golfer. */
  const inTeam = /^(\/member\/team\/[^/]+)\/(\w+)/.exec(address)
  const tabs: Record<string, string> = { roster: 'roster', scores: 'boxscore', reports: 'standings' }
  return {
    back: inTeam ? `${inTeam[1]}/${tabs[inTeam[2]!]}` : '/member/players/all',
    hasSearch: !['member.team.boxscore-player-news', 'member.team.standings-player'].includes(state),
  }
}
