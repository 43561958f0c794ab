import { useStandingsService } from './StandingsService'

/** The tabs of the Standings screens: the league, the best 100 teams and, if the member has any, buddies. */
export const standingsTabs = (address: string, week: number) => [
  { title: 'League', address: `${address}/standings` },
  { title: 'Top 100', address: `${address}/standings/${week}` },
  ...(useStandingsService().hasBuddies
    ? [{ title: 'Buddies', address: `${address}/standings/${week}/buddies` }]
    : []),
]
