import type { PushChannel } from '@/bridge'

/** Apple's push service, or Google's: with channels ("android") or without ("google"). */
export type PushKind = 'ios' | 'android' | 'google'

/**
 * - "prompt": the app has asked the member, or will ask another time
 * - "init", "permission": push is being started
 * - "active": the phone has a token
 * - "inactive": refused, failed or switched off
 * - "timeout", "disabled": the phone didn't answer, or couldn't be asked
 */
type Status = 'prompt' | 'init' | 'permission' | 'active' | 'inactive' | 'timeout' | 'disabled'

/** How the member wants to be alerted. A missing option is on. */
interface AlertOptions {
  /** On, off, or the file to play as "default". */
  sound?: boolean | string
  vibrate?: boolean | number[]
  badge?: boolean
  [option: string]: unknown
}

/** The state of push messages since the app was started. */
export interface PushState {
  service?: PushKind | false
  status?: Status
  token?: string
  /** The member wants push messages. */
  enabled?: boolean
  /** The member has refused the system's permission. */
  isRefused?: boolean
  settings?: AlertOptions
}

export const isEnabled = ({ enabled, status }: PushState): boolean =>
  enabled === true && status !== undefined && status !== 'inactive'

/** A channel of the game, with the member's settings for it on the phone. */
export type Channel = PushChannel & { qorid?: string }
