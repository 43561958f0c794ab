import { inject, type InjectionKey } from 'vue'
import type { TeamCtrl } from './TeamCtrl'

export type TeamFrame = ReturnType<typeof TeamCtrl>

export const teamKey: InjectionKey<TeamFrame> = Symbol('team')

/** What the frame of a team shares with the screens inside it. */
export function useTeam(): TeamFrame {
  const frame = inject(teamKey)
  if (!frame) throw new Error('Not inside the frame of a team.')
  return frame
}
