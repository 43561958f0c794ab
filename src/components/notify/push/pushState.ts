import type { PushChannel } from '@/bridge'

/** Apple's service, or Google's with channels and without. */
export type PushKind = 'ios' | 'android' | 'google'

/**
 * "prompt": the member was asked, or will be another time. "init" and "permission": on the way. "active": the phone
 * has a token. "inactive": refused, failed or switched off. "timeout" and "disabled": the phone gave no answer, or
 * could not be asked.
 */
type Status = 'prompt' | 'init' | 'permission' | 'active' | 'inactive' | 'timeout' | 'disabled'

/** How the member wants to be alerted; what is missing is on. */
interface AlertOptions {
  /** A text is the file to play for "default". */
  sound?: boolean | string
  vibrate?: boolean | number[]
  badge?: boolean
  [option: string]: unknown
}

/** Where push stands in this run. */
export interface PushState {
  service?: PushKind | false
  status?: Status
  token?: string
  /** The member's wish. */
  enabled?: boolean
  /** The system shows no messages of this app. */
  isRefused?: boolean
  settings?: AlertOptions
}

export const isEnabled = ({ enabled, status }: PushState): boolean =>
  enabled === true && status !== undefined && status !== 'inactive'

/** A channel of the game, with what the member has set for it on the phone. */
export type Channel = PushChannel & { qorid?: string }
