import { useGameService } from '@/components/game/GameService'
import { NewsListCtrl } from './NewsListCtrl'

/** What is new about all golfers. */
export const PlayerNewsCtrl = () =>
  NewsListCtrl('players', () => ({
    location: `${useGameService().getDetails().url}/player/news/`,
    title: 'Latest Golfer News',
  }))
