import { useStandingsService } from './StandingsService'

/** The pages of Standings: the league, the best teams of a period and, if the member has any, their buddies. */
export const standingsTabs = (address: string, week: number) => [
  { title: 'League', address: `${address}/standings` },
  { title: 'Top 100', address: `${address}/standings/${week}` },
  ...(useStandingsService().hasBuddies
    ? [{ title: 'Buddies', address: `${address}/standings/${week}/buddies` }]
    : []),
]
