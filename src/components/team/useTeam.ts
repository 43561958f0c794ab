import { inject, type ComputedRef, type InjectionKey, type Ref } from 'vue'
import type { Tab } from '@/components/layout/TabBar.vue'
import type { Team } from '@/components/login/memberRecord'
import type { Product } from '@/components/payment/stores/PaymentService'

/** Everything that a team's frame provides to the screens inside it. */
export interface TeamFrame {
  teamId: string
  /** The addresses of all screens in this frame begin with this one. */
  address: string
  team: ComputedRef<Team | undefined>
  tabs: ComputedRef<Tab[]>
  /** Number of unread league messages. */
  unread: Ref<number>
  isSelected(): boolean
  /**
   * Schedules the next check for new messages. If `soon` is true, it comes in about a minute; a number means seconds.
   */
  nextMessageCheck(soon?: boolean | number): void
  /** Returns the Benchsafe product if a store sells it. */
  hasBSF(): Product | undefined
}

export const teamKey: InjectionKey<TeamFrame> = Symbol('team')

export function useTeam(): TeamFrame {
  const frame = inject(teamKey)
  if (!frame) throw new Error('Not inside the frame of a team.')
  return frame
}
