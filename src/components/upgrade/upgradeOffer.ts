import { computed, ref } from 'vue'
import { useRouter } from 'vue-router'
import { call } from '@/components/contact/telephone'
import { useGameService } from '@/components/game/GameService'
import { isActive, refreshesAfterScoring } from '@/components/login/access'
import { useLoginService } from '@/components/login/LoginService'
import { offerOperations } from '@/components/markup/operations'
import { useMember } from '@/components/member/useMember'
import { useSettingsService } from '@/components/settings/SettingsService'
import type { TeamFrame } from '@/components/team/useTeam'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { offerFor, pictureFor, type OfferKind } from './offers'

export interface Offer {
  kind: OfferKind
  /** 1 to 9. */
  picture: number
}

/**
 * The offer that a screen makes to the team of its frame; `UpgradeOffer.vue` shows it. Notices on the screen may lead
 * there, or to customer service.
 */
export function useUpgradeOffer({ team, teamId, hasBSF }: TeamFrame, speaksOfBenchsafe = false) {
  const router = useRouter()
  const game = useGameService()
  const settings = useSettingsService()
  const { config } = useMember()
  const offer = ref<Offer>()
  /** Those who look the app over for a store see only what that store sells. */
  const isOffered = computed(
    () => !!config.isUpgrade && (!config.isReviewer || config.usePayment === config.platform),
  )

  /** With an upgrade the team would see more of a period than it does; 0 and false stand for none. */
  const opensMore = (week: number, current: number | false) => {
    const waits = refreshesAfterScoring(team.value) && !(week && current)
    return isOffered.value && !!team.value?.code && (!isActive(team.value) || waits)
  }

  offerOperations({
    promptForUpgrade,
    ...(settings.inApp && { callSupport: () => call(settings.supportPhone) }),
  })

  function promptForUpgrade(): void {
    if (!game.isUpgrade() || !team.value?.code) return
    const kind = offerFor({
      team: team.value,
      hasPass: !!useLoginService().getMember()?.seasonpass,
      hasLive: settings.hasLive,
      sellsBenchsafe: speaksOfBenchsafe && !!hasBSF(),
    })
    offer.value = { kind, picture: pictureFor(kind, 1 + Math.floor(Math.random() * 6)) }
    track('prompt')
  }

  function answer(wanted: boolean): void {
    if (!offer.value) return
    offer.value = undefined
    if (wanted) void router.push(`/member/upgrade/${teamId}`)
    else track('cancel')
  }

  function track(step: 'prompt' | 'cancel'): void {
    const { url } = game.getDetails()
    const name = team.value?.name
    const location = `${url}/team/${teamId}/upgrade/${step}`
    if (url) useAnalyticsService().trackView({ location, title: name && `Upgrade ${name}` })
  }

  return { isOffered, opensMore, offer, promptForUpgrade, answer }
}

export type UpgradeOffer = ReturnType<typeof useUpgradeOffer>
