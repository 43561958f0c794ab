import { inject, type ComputedRef, type InjectionKey, type Ref } from 'vue'
import type { Tab } from '@/components/layout/TabBar.vue'
import type { Team } from '@/components/login/memberRecord'
import type { Product } from '@/components/payment/stores/PaymentService'

/** What a team's frame shares with the screens inside it. */
export interface TeamFrame {
  teamId: string
  /** All addresses inside the frame begin with this. */
  address: string
  team: ComputedRef<Team | undefined>
  tabs: ComputedRef<Tab[]>
  /** Number of unread league messages. */
  unread: Ref<number>
  isSelected(): boolean
  /** Schedules the next check for messages, soon if asked to. */
  nextMessageCheck(soon?: boolean | number): void
  /** The Benchsafe product, if the store sells it. */
  hasBSF(): Product | undefined
}

export const teamKey: InjectionKey<TeamFrame> = Symbol('team')

export function useTeam(): TeamFrame {
  const frame = inject(teamKey)
  if (!frame) throw new Error('Not inside the frame of a team.')
  return frame
}
