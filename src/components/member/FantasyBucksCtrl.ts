import { computed, watch } from 'vue'
import { useBackOff } from '@/app/backOff'
import { HOUR, MINUTE } from '@/app/clock/calendar'
import { sameId } from '@/app/readers'
import { onScreen } from '@/app/screen'
import { usePagedRows } from '@/app/usePagedRows'
import { $flash } from '@/components/flash'
import { useLoginService } from '@/components/login/LoginService'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { useFantasyBucksService, type Transaction } from './FantasyBucksService'
import { useMember } from './useMember'

/** The member's Fantasy Bucks: what was earned and spent in the last 90 days. */
export function FantasyBucksCtrl() {
  const bucks = useFantasyBucksService()
  const { member } = useMember()
  const balance = computed(() => member.value?.fantasybucks ?? 0)

  const { rows, status, load, hasMore, loadMore } = usePagedRows<Transaction>({
    read: bucks.getTransactions,
    getTotal: bucks.getTotal,
    kept: bucks.getKept(),
  })

  async function check(): Promise<void> {
    const newest = rows.value[0]?.id
    if ((await load()) && !sameId(newest, rows.value[0]?.id)) changed()
  }

  const { changed, forget, run } = useBackOff({
    base: 4 * HOUR,
    fresh: MINUTE,
    ask: () => void check(),
    allowed: () => useLoginService().isLoggedIn(),
  })

  // When the balance changes, the list lacks the newest entry. A hidden screen asks for it when the member opens it
  // again.
  watch(
    balance,
    () => {
      forget()
      void run()
    },
    { flush: 'sync' },
  )

  function track(): void {
    const id = member.value?.id
    const location = `/myaccount/${id ? `${id}/` : ''}fantasybucks/`
    useAnalyticsService().trackView({ location, title: 'Fantasy Bucks' })
  }

  onScreen({ shown: track })

  async function doRefresh(): Promise<void> {
    $flash()
    if (await load(true)) track()
  }

  return { balance, rows, status, retry: () => load(), hasMore, loadMore, doRefresh }
}
