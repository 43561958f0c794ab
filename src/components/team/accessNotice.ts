import { isDisabled } from '@/components/login/access'
import { own, type OwnText } from '@/components/markup/ownText'

interface Access {
  team?: { code?: string }
  hasLive: boolean
  /** Upgrades are on sale in the app. */
  isUpgrade: boolean
  supportPhone: string
}

/**
 * A link that calls customer service. It works on screens that offer `callSupport` (see `offerOperations`); elsewhere
 * it is plain text.
 */
export const phoneLink = (phone: string): OwnText =>
  own`<a class="unbroken" data-run="callSupport">${phone}</a>`

/** Tells how to get access to what the team can't see yet. */
export const wayToUpgrade = ({ isUpgrade, supportPhone }: Pick<Access, 'isUpgrade' | 'supportPhone'>) =>
  isUpgrade
    ? own`<a class="unbroken" data-run="promptForUpgrade">Upgrade today!</a>`
    : own`<span class="unbroken">Call ${phoneLink(supportPhone)}.</span>`

/** Tells what the team's access code doesn't allow. */
export function accessNotice(access: Access): { text: OwnText; level: 'info' | 'error' } {
  const { team, hasLive, supportPhone } = access
  if (isDisabled(team)) {
    const text = own`Possible credit issue. Access restricted.<br>Please call ${phoneLink(supportPhone)} to resolve.`
    return { text, level: 'error' }
  }
  const gain = team?.code === 'S' && hasLive ? 'Get access to live stats.' : 'Get access to premium services.'
  return { text: own`${gain} ${wayToUpgrade(access)}`, level: 'info' }
}
