/** Colors and size of the points chart. */
export const PlayerConstants = {
  /** Color of the text beside the bars in light mode. */
  CHART_COLOR_LIGHT: '#666',
  CHART_COLOR_DARK: '#aaa',
  BAR_COLOR_LIGHT: '#f6a150',
  BAR_COLOR_DARK: '#f6a150',
  BAR_COLOR_NEGATIVE: '#c0392b',
  BAR_COLOR_LIVE: '#f1c40f',
  /** The chart shows at most this many periods. */
  MAX_STATS_IN_GRAPH: 10,
}
