import { onScopeDispose } from 'vue'
import { useRouter } from 'vue-router'
import { onScreen } from '@/app/screen'
import { askToCancelTrades } from './askToCancelTrades'

/** Pending trades, golfers for a place of the lineup, payment. */
const isTrade = (path: string) => /^\/member\/(trades|team\/[^/]+\/roster\/players)\//.test(path)

/** Pending trades are lost when the member leaves the trade screens, so the app asks first. */
export function useTradeGuard(loss?: 'cancel' | 'lose'): void {
  let visible = false
  onScreen({ entering: () => (visible = true), leaving: () => (visible = false) })
  onScopeDispose(useRouter().beforeEach(({ path }) => !visible || isTrade(path) || askToCancelTrades(loss)))
}
