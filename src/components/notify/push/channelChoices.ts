import { useLoginService } from '@/components/login/LoginService'
import { useSettingsService } from '@/components/settings/SettingsService'
import type { Channel } from './pushState'

/** The name under which the game's server and the member's settings know a channel. */
export const channelKey = ({ qorid, id }: Channel): string => qorid ?? id

const isOn = (value: unknown): boolean => value === true || /^[1yt]/i.test(String(value))

/**
 * What the member wants to hear of, by channel: as set on this phone, else as the account has it for mailings.
 * A channel that is new to the phone is on, unless all others are off.
 */
export function channelChoices(): Record<string, boolean> {
  const settings = useSettingsService()
  const kept = settings.get<Record<string, unknown>>('notify') ?? {}
  const mailings = useLoginService().getMember()?.messages
  const choices: Record<string, boolean> = {}
  for (const key of Object.keys(kept)) choices[key] = isOn(kept[key])
  if (mailings) {
    choices.message ??= (mailings.league || 'Y') === 'Y'
    choices.promos ??= mailings.qor === 'Y'
  }
  const others = Object.values(kept)
  for (const key of settings.channels.map(channelKey)) choices[key] ??= !others.length || others.some(isOn)
  return choices
}
