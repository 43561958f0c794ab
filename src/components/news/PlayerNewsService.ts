import { defineStore } from 'pinia'
import { createPages, type Force } from '@/app/pages'
import { count, isRecord } from '@/app/readers'
import { useCacheService } from '@/app/stores/CacheService'
import { openStore } from '@/app/stores/openStore'
import { useGameService } from '@/components/game/GameService'
import { useLoginService } from '@/components/login/LoginService'
import type { NewsArticle } from '@/components/player/newsArticle'
import { fetchNews } from './fetchNews'

type Id = number | string

const idOf = (record: Id | { id: Id }) => String(isRecord(record) ? record.id : record)
const isNumber = (text: string) => /^\d+$/.test(text)

/** News of golfers, newest first: of all, of popular ones, of a team's, or of one golfer. */
export const usePlayerNewsService = defineStore('PlayerNewsService', () => {
  const store = openStore('playernews')

  /** `list` is "" for all golfers, "featured", or a team's id. */
  function pagesOf(list: string) {
    const key = `/news/${useGameService().getDetails().id}${list && `/${list}`}`
    return createPages(store, key, (page, force) => {
      const team = useLoginService().getSelectedTeam()?.id
      const view = isNumber(list) ? { teamid: list, view: 'team' } : { view: list || undefined, teamid: team }
      return fetchNews({ path: '/player/news/', page, data: view, force })
    })
  }

  const getArticles = (page: Id = 0, force: Force = false) => pagesOf('').read(count(page), force)
  const findByFeatured = (page: Id = 0, force: Force = false) => pagesOf('featured').read(count(page), force)
  const findByTeamId = (team: Id | { id: Id }, page: Id = 0, force: Force = false) =>
    pagesOf(idOf(team)).read(count(page), force)

  /** The latest 20 articles about one golfer. No screen uses it so far. */
  async function findByPlayerId(player: Id | { id: Id }, force = false): Promise<NewsArticle[]> {
    const id = idOf(player)
    if (!isNumber(id)) throw new Error('No player selected.')
    const key = `/news/${useGameService().getDetails().id}/player/${id}`
    const ask = (_: number, force: boolean) =>
      fetchNews({ path: `/player/${id}/news/`, data: { rpplayerid: id }, force })
    return createPages(store, key, ask).read(0, force)
  }

  return {
    getArticles,
    findByFeatured,
    findByTeamId,
    findByPlayerId,
    /** Cached articles of any age, to show until the server has answered. */
    getKept: (list: Id = ''): NewsArticle[] => pagesOf(String(list)).held().entries,
    getPageCount: (list: Id = '') => pagesOf(String(list)).getPageCount(),
    getTotal: (list: Id = '') => pagesOf(String(list)).getTotal(),
    hasExpired: (list: Id = '') => pagesOf(String(list)).hasExpired(),
    clearCache: () => useCacheService().clear(store),
  }
})
