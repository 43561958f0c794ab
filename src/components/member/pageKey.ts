/** The current page, as the side menu marks it. */
export type PageKey =
  'roster' | 'registration' | 'players' | 'player-news' | 'game-news' | 'game' | 'account' | ''

const keys: [RegExp, PageKey][] = [
  [/^member\.(team|trades)\b/, 'roster'],
  [/^member\.reg\b/, 'registration'],
  [/^member\.players\b/, 'players'],
  [/^member\.news-players$/, 'player-news'],
  [/^member\.news-game/, 'game-news'],
  [/^member\.(how|about|scoring|prizes|rules|autosub|seasonpass)$/, 'game'],
  [/^member\.(account|fantasybucks-history)$/, 'account'],
]

/** Finds the page by the state's name in the route table. */
export const pageKey = (state = ''): PageKey => keys.find(([pattern]) => pattern.test(state))?.[1] ?? ''
