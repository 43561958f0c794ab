import { inject, type InjectionKey } from 'vue'
import type { MemberFrame } from './createMemberFrame'

export type { MemberFrame }

export const memberKey: InjectionKey<MemberFrame> = Symbol('member')

/** What the member frame shares with its screens. */
export function useMember(): MemberFrame {
  const frame = inject(memberKey)
  if (!frame) throw new Error('Not inside the member frame.')
  return frame
}
