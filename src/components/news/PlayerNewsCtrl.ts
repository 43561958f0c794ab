import { useGameService } from '@/components/game/GameService'
import { NewsListCtrl } from './NewsListCtrl'

/** News of all golfers. */
export const PlayerNewsCtrl = () =>
  NewsListCtrl('players', () => ({
    location: `${useGameService().getDetails().url}/player/news/`,
    title: 'Latest Golfer News',
  }))
