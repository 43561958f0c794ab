import { inject, type InjectionKey } from 'vue'
import type { MemberFrame } from './createMemberFrame'

export type { MemberFrame }

export const memberKey: InjectionKey<MemberFrame> = Symbol('member')

/** The member, their teams and the state of the season, for every screen of a signed-in member. */
export function useMember(): MemberFrame {
  const frame = inject(memberKey)
  if (!frame) throw new Error('Not inside the member frame.')
  return frame
}
