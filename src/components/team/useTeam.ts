import { inject, type ComputedRef, type InjectionKey, type Ref } from 'vue'
import type { Tab } from '@/components/layout/TabBar.vue'
import type { Team } from '@/components/login/memberRecord'
import type { Product } from '@/components/payment/stores/PaymentService'

/** What the frame of a team shares with the screens inside it. */
export interface TeamFrame {
  teamId: string
  /** Every address inside the frame begins with it. */
  address: string
  team: ComputedRef<Team | undefined>
  tabs: ComputedRef<Tab[]>
  /** League messages. */
  unread: Ref<number>
  isSelected(): boolean
  /** Plans the next count of messages; soon when told so. */
  nextMessageCheck(soon?: boolean | number): void
  /** The store's product that protects a lineup. */
  hasBSF(): Product | undefined
}

export const teamKey: InjectionKey<TeamFrame> = Symbol('team')

export function useTeam(): TeamFrame {
  const frame = inject(teamKey)
  if (!frame) throw new Error('Not inside the frame of a team.')
  return frame
}
