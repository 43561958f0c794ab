import { isDisabled } from '@/components/login/access'
import { own, type OwnText } from '@/components/markup/ownText'

interface Access {
  team?: { code?: string }
  hasLive: boolean
  /** True if the app sells upgrades at the moment. */
  isUpgrade: boolean
  supportPhone: string
}

/** A link that calls customer service. It works only on screens that call `offerCalls()`; others show plain text. */
export const phoneLink = (phone: string): OwnText =>
  own`<span class="unbroken"><a data-run="callSupport">${phone}</a></span>`

/** Tells the member how to get access: by an upgrade in the app or by a call to customer service. */
export const wayToUpgrade = ({ isUpgrade, supportPhone }: Pick<Access, 'isUpgrade' | 'supportPhone'>) =>
  isUpgrade
    ? own`<a class="unbroken" data-run="promptForUpgrade">Upgrade today!</a>`
    : own`<span class="unbroken">Call ${phoneLink(supportPhone)}.</span>`

/** Tells the member what their team has no access to, and how to get it. */
export function accessNotice(access: Access): { text: OwnText; level: 'info' | 'error' } {
  const { team, hasLive, supportPhone } = access
  if (isDisabled(team)) {
    const text = own`Possible credit issue. Access restricted.<br>Please call ${phoneLink(supportPhone)} to resolve.`
    return { text, level: 'error' }
  }
  const gain = team?.code === 'S' && hasLive ? 'Get access to live stats.' : 'Get access to premium services.'
  return { text: own`${gain} ${wayToUpgrade(access)}`, level: 'info' }
}
