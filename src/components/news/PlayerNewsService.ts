import { defineStore } from 'pinia'
import { ask } from '@/app/request'
import { useGameService } from '@/components/game/GameService'
import { useLoginService } from '@/components/login/LoginService'
import { openStore } from '@/components/settings/openStore'
import { useSettingsService } from '@/components/settings/SettingsService'
import { readArticles, type NewsArticle } from './newsArticle'

/** News of the golfers. Only the first page of each list yet. */
export const usePlayerNewsService = defineStore('PlayerNewsService', () => {
  const store = openStore('playernews')

  async function load(view?: string, force = false): Promise<NewsArticle[]> {
    const { id, url } = useGameService().getDetails()
    if (!url) throw new Error('Game information not loaded yet.')
    return ask({
      store,
      key: `/news/${id}${view ? `/${view}` : ''}/articles`,
      force,
      url: `${useSettingsService().apiUrl}${url}/player/news/`,
      data: { game: id, page: 1, limit: 20, view, teamid: useLoginService().getTeam()?.id },
      nothing: ['no news'],
      read: ({ news }) => readArticles(news),
    })
  }

  const getArticles = (_page = 0, force = false) => load(undefined, force)
  const findByFeatured = (_page = 0, force = false) => load('featured', force)

  const findByTeamId = (_team: string | number, _page = 0, force = false) => load('team', force)

  return { getArticles, findByFeatured, findByTeamId }
})
