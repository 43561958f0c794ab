import { defineStore } from 'pinia'
import type { NewsArticle } from './newsArticle'

/** News of the game. None is fetched yet. */
export const useGameNewsService = defineStore('GameNewsService', () => {
  const getArticles = async (_page = 0, _force = false): Promise<NewsArticle[]> => []

  return { getArticles }
})
