import { useGameService } from '@/components/game/GameService'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'

/** The pages about the game, in the order of their tabs. */
export const gamePages = [
  { name: 'about', tab: 'Overview', title: 'How to Play' },
  { name: 'scoring', tab: 'Scoring', title: 'Score Big' },
  { name: 'prizes', tab: 'Prizes', title: 'Win Great Prizes' },
  { name: 'rules', tab: 'Rules', title: 'Official Rules' },
] as const

export type GamePage = (typeof gamePages)[number]

export const addressOf = ({ name }: GamePage) => `/member/game/${name}`

/** Path and title of the same pages on the web site, for usage statistics. */
const views = {
  about: ['how', 'How to Play'],
  scoring: ['scoring', 'Game Details'],
  prizes: ['prizes', 'Game Details'],
  rules: ['rules', 'Official Rules'],
  autosub: ['autosub', 'Benchsafe'],
} as const

export function trackGamePage(name: keyof typeof views, title: string = views[name][1]): void {
  const { url } = useGameService().getDetails()
  if (url) useAnalyticsService().trackView({ location: `${url}/${views[name][0]}.xml`, title })
}
