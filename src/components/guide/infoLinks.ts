import { usePlace } from '@/app/usePlace'
import { useLoginService } from '@/components/login/LoginService'

/**
 * Addresses of the pages with texts to read, such as rules and prizes. Each frame has its own copies, so that a link
 * doesn't lead the member out of a sign-up.
 */
export function infoLinks(state: string, isLoggedIn: boolean) {
  const isSignUp = /^(member\.)?reg\./.test(state)
  const frame = isLoggedIn ? (isSignUp ? '/member/reg' : '/member') : '/reg'
  const game = frame === '/member' ? '/member/game' : frame
  const privacy = isLoggedIn ? `${frame}/privacy` : isSignUp ? '/reg/newteam/privacy' : '/auth/reg/privacy'
  const contact = isLoggedIn ? `${frame}/contact` : isSignUp ? '/reg/contact' : '/auth/contact'
  return {
    fantasybucks: `${frame}/fantasybucks`,
    prizes: `${game}/prizes`,
    rules: `${game}/rules`,
    autosub: `${game}/autosub`,
    seasonpass: `${game}/seasonpass`,
    privacy,
    contact,
  }
}

export const useInfoLinks = () => infoLinks(usePlace().state, useLoginService().isLoggedIn())

/** The address that Back opens on a page with text to read, if the member opened no other screen before it. */
export function wayBack({ state, address }: { state: string; address: string }): string {
  const parent = address.slice(0, address.lastIndexOf('/'))
  if (state.startsWith('member.team.')) return `${parent}/roster`
  if (state === 'member.trades-fantasybucks') return parent
  return state.startsWith('member.') ? '/member/teams' : '/auth/reg'
}
