import { computed, ref } from 'vue'
import { useRouter } from 'vue-router'
import { logger } from '@/app/logger'
import { once } from '@/app/once'
import { Outdated } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { offerCalls } from '@/components/contact/telephone'
import { $flash } from '@/components/flash'
import { useGameService } from '@/components/game/GameService'
import { useLoaderService } from '@/components/layout/LoaderService'
import { isActive, needsUpgradePackage, refreshesAfterScoring } from '@/components/login/access'
import { useLoginService } from '@/components/login/LoginService'
import { offerOperations } from '@/components/markup/operations'
import { useMember } from '@/components/member/useMember'
import { saleNumber } from '@/components/payment/money'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import type { Purchase } from '@/components/payment/types'
import { useRegistrationService } from '@/components/reg/RegistrationService'
import type { TeamFrame } from '@/components/team/useTeam'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { offerFor, pictureFor, type OfferKind } from './offerFor'

const log = logger('UpgradeOffer')

export interface Offer {
  kind: OfferKind
  /** Set if the member has already paid for the upgrade. The offer then asks whether this team should get it. */
  purchase?: Purchase
  /** Number of the picture, 1 to 9. `OfferPicture` draws it. */
  picture: number
  /** Text of the button that declines. */
  no: string
}

/**
 * Offers an upgrade on a team's screen. `UpgradeOffer.vue` shows the offer. Links in the screen's notices can open
 * it, or call customer service.
 */
export function useUpgradeOffer(
  { team, teamId, hasBSF }: TeamFrame,
  { speaksOfBenchsafe = false, no = 'No Thanks' } = {},
) {
  const router = useRouter()
  const game = useGameService()
  const settings = useSettingsService()
  const { config, isReviewing } = useMember()
  const offer = ref<Offer>()
  const isOffered = computed(() => {
    const isBarred = needsUpgradePackage(team.value) && useRegistrationService().isMemberBlocked()
    return !!config.isUpgrade && !isReviewing.value && !isBarred
  })

  /**
   * True if the team would see more after an upgrade. `week` is the period on the screen, or 0. `current` is the
   * current period, or false if there is none.
   */
  const opensMore = (week: number, current: number | false) => {
    const waits = refreshesAfterScoring(team.value) && !(week && current)
    return isOffered.value && !!team.value?.code && (!isActive(team.value) || waits)
  }

  offerCalls(offerOperations({ promptForUpgrade }))

  function promptForUpgrade(): void {
    if (team.value?.code) show(speaksOfBenchsafe && !!hasBSF())
  }

  function show(sellsBenchsafe: boolean, purchase?: Purchase): void {
    if (!game.isUpgrade()) return
    const hasPass = !!useLoginService().getMember()?.seasonpass
    const kind = offerFor({ team: team.value!, hasPass, hasLive: settings.hasLive, sellsBenchsafe })
    const picture = pictureFor(kind, 1 + Math.floor(Math.random() * 6))
    offer.value = { kind, purchase, picture, no: purchase ? 'No Thanks' : no }
    track('prompt')
  }

  /** Asks whether this team should get something that the member has bought in the phone's store. */
  const offerPurchase = (purchase: Purchase) => show(purchase.id.startsWith('A'), purchase)

  function answer(wanted: boolean): void {
    if (!offer.value) return
    const { purchase } = offer.value
    offer.value = undefined
    if (!wanted) track('cancel')
    else if (purchase) void once('upgrade', () => apply(purchase))
    else void router.push(`/member/upgrade/${teamId}`)
  }

  async function apply(purchase: Purchase): Promise<void> {
    const loader = useLoaderService()
    loader.show('Saving…')
    try {
      const { id, confirmation } = await usePaymentService().record(purchase, team.value)
      if (confirmation) $flash.keep('success', `Team upgraded. Confirmation #${saleNumber(confirmation)}`)
      track(`confirmation${id ? `/${id}` : ''}`)
    } catch (reason) {
      // The upgrade has worked, but the member has signed out meanwhile. Show no notice, because the next member
      // would see it.
      if (reason instanceof Outdated) return
      log.warn('Not upgraded:', reason)
      $flash.error('Upgrade failed. Please try again later.')
    } finally {
      loader.hide()
    }
  }

  function track(step: string): void {
    const { url } = game.getDetails()
    const name = team.value?.name
    const location = `${url}/team/${teamId}/upgrade/${step}`
    if (url) useAnalyticsService().trackView({ location, title: name && `Upgrade ${name}` })
  }

  return { isOffered, opensMore, offer, promptForUpgrade, offerPurchase, answer }
}

export type UpgradeOffer = ReturnType<typeof useUpgradeOffer>
