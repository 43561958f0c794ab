import type { Router } from 'vue-router'
import { frames } from '@/app/routes'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useLoginService } from '@/components/login/LoginService'

/**
 * Signed-in members never get the visitors' screens, whatever link, bookmark or step back leads there. They get their own
 * screen of the same kind, or My Teams.
 */
export function leadMembersHome(router: Router): void {
  router.beforeEach(async ({ path }, from) => {
    if (!/^\/(auth|reg)\//.test(path)) return true
    const login = useLoginService()
    // At the start, the browser may still have the sign-in, but not the member's record.
    if (!from.matched.length && !login.isLoggedIn() && useSettingsService().get('authid'))
      await login.restore().catch(() => undefined)
    return login.isLoggedIn() ? { path: memberAddress(router, path), replace: true } : true
  })
}

/** For example "/member/contact" for "/auth/contact", and "/member/reg/rules" for "/reg/rules". */
function memberAddress(router: Router, path: string): string {
  const address = path.replace(/^(\/auth)?/, '/member')
  if (address === '/member/reg') return '/member/reg/newteam'
  const { state = 'splash' } = router.resolve(address).meta
  return state === 'splash' || frames.has(state) ? '/member/teams' : address
}
