import { defineStore } from 'pinia'
import { logger } from '@/app/logger'
import { createPages, joinPage, PAGE_SIZE, type Force } from '@/app/pages'
import { count, isRecord, records } from '@/app/readers'
import { exchange, type Reply } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useCacheService } from '@/app/stores/CacheService'
import { openStore } from '@/app/stores/openStore'
import { useLoginService } from '@/components/login/LoginService'

const log = logger('FantasyBucksService')

/** Positive for earned Fantasy Bucks, negative for spent ones. */
export interface Transaction {
  id: number | string
  amount: number
  balance: number
  headline?: string
  date?: string
}

/** The history of the member's Fantasy Bucks, newest first. */
export const useFantasyBucksService = defineStore('FantasyBucksService', () => {
  const store = openStore('fantasybucks')

  const memberId = () => useLoginService().getMember()?.id
  const pages = () => createPages(store, `/member/${memberId() ?? 'unknown'}/transactions`, fetch)

  async function fetch(page: number, force: boolean) {
    const reply = await exchange({
      url: `${useSettingsService().sslUrl}/myaccount/${encodeURIComponent(memberId()!)}/fantasybucks/`,
      data: { page: page + 1, limit: PAGE_SIZE, ...(force && { _: Date.now() }) },
      emptyIf: ['no transactions'],
    })
    const { current = page + 1, total } = isRecord(reply.page) ? reply.page : {}
    if (count(current) !== page + 1) {
      log.info(`Wrong page returned. Expected #${page + 1}, but got #${current}.`)
      return undefined
    }
    const rows = readTransactions(reply)
    const isLast = count(total) <= page + 1
    return joinPage(page, rows, isLast ? page * PAGE_SIZE + rows.length : count(total) * PAGE_SIZE)
  }

  /** Marks the list as outdated when the balance has changed: the newest entry is missing. */
  function noticeBalance(): void {
    const cache = useCacheService()
    const key = `/member/${memberId()}/balance`
    const balance = useLoginService().getMember()?.fantasybucks ?? 0
    if (cache.get(store, key) === balance) return
    cache.set(store, key, balance)
    pages().markExpired()
  }

  async function getTransactions(page: number | string = 0, force: Force = false): Promise<Transaction[]> {
    if (!memberId()) throw new Error('Not logged in.')
    noticeBalance()
    return pages().read(count(page), force)
  }

  return {
    getTransactions,
    /** Cached entries of any age, to show until the server has answered. */
    getKept: () => pages().held().entries,
    getTotal: () => pages().getTotal(),
    getPageCount: () => pages().getPageCount(),
    hasExpired: () => pages().hasExpired(),
    markExpired: () => pages().markExpired(),
    clearCache: () => useCacheService().clear(store),
  }
})

const readTransactions = ({ transactions }: Reply): Transaction[] =>
  records(transactions).map((row) => ({
    ...(row as Partial<Transaction> & Pick<Transaction, 'id'>),
    amount: count(row.amount),
    balance: count(row.balance),
  }))
