import { reactive, type Ref } from 'vue'
import { useBackOff } from '@/app/backOff'
import { MINUTE } from '@/app/clock/calendar'
import { broadcast } from '@/app/events'
import { logger } from '@/app/logger'
import { Outdated } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useCacheService } from '@/app/stores/CacheService'
import { useGameService } from '@/components/game/GameService'
import { useLoginService } from '@/components/login/LoginService'
import { useGameNewsService } from '@/components/news/GameNewsService'
import { usePlayerNewsService } from '@/components/news/PlayerNewsService'
import { countUnread } from './countUnread'
import type { PageKey } from './pageKey'

const log = logger('MemberCtrl')

/** With more unread articles than this, the exact count isn't urgent. */
const PLENTY = 10

const kinds = {
  players: { page: 'player-news', event: 'news:player', list: () => usePlayerNewsService().getArticles() },
  game: { page: 'game-news', event: 'news:game', list: () => useGameNewsService().getArticles() },
} as const

interface Frame {
  location: Readonly<Ref<PageKey>>
  checkTeams(): void
  leave(): void
}

/** Refreshes the game's calendar, the sign-in and the counts of unread news while the app is in use. */
export function useNewsCheck({ location, checkTeams, leave }: Frame) {
  const settings = useSettingsService()
  const login = useLoginService()
  /** Numbers of unread articles, for the side menu. */
  const unread = reactive({ players: 0, game: 0 })

  const check = useBackOff({
    base: 15 * MINUTE,
    ask() {
      refreshGame()
      void refreshMember()
      void countNews('players')
      void countNews('game')
    },
    watched: () => location.value.includes('news'),
    plenty: () => unread.players >= PLENTY,
  })

  function refreshGame(): void {
    const game = useGameService()
    if (!settings.online || !game.hasExpired()) return
    useCacheService().flush()
    game.load().catch((reason) => log.warn('Game not loaded:', reason))
  }

  async function refreshMember(): Promise<void> {
    const held = login.isLoggedIn()
    if (!held && !(settings.online && settings.get('authid'))) return leave()
    if (held && !(settings.online && login.hasExpired())) return
    try {
      await (held ? login.reload() : login.restore())
    } catch (reason) {
      // The member has signed out or in again meanwhile.
      if (reason instanceof Outdated) return
      log.warn('Member not loaded:', reason)
      if (!held) leave()
      return
    }
    checkTeams()
  }

  async function countNews(kind: keyof typeof kinds): Promise<void> {
    const { page, event, list } = kinds[kind]
    try {
      const count = countUnread(await list(), settings.get(page))
      if (count === unread[kind]) return
      // Don't count new articles that the member is looking at: an open news list marks its articles as read.
      if (unread[kind] || location.value !== page) unread[kind] = count
      check.changed()
      broadcast(event)
    } catch (reason) {
      log.warn(`No ${page}:`, reason)
    }
  }

  return {
    unread,
    startNewsCheck: check.run,
    nextNewsCheck: check.next,
    planNewsCheck: check.plan,
    stopNewsCheck: check.stop,
    resumeNewsCheck: check.resume,
    isNewsCheckPlanned: () => check.waiting.value !== undefined,
  }
}
