/** The league, the best teams of a period and the member's buddies stand side by side. */
export const standingsTabs = (address: string, week: number, hasBuddies: boolean) => [
  { title: 'League', address: `${address}/standings` },
  { title: 'Top 100', address: `${address}/standings/${week}` },
  ...(hasBuddies ? [{ title: 'Buddies', address: `${address}/standings/${week}/buddies` }] : []),
]
