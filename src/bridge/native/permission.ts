import type { PermissionState } from '@capacitor/core'
import type { Decision } from '@/bridge/types'

export const decision = (state: PermissionState): Decision =>
  state === 'granted' || state === 'denied' ? state : 'undecided'
