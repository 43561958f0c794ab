import { sameId } from '@/app/readers'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useLoginService } from '@/components/login/LoginService'
import type { Channel } from './pushState'

/** The name under which the game's server and the member's settings know a channel. */
const channelKey = ({ qorid, id }: Channel): string => qorid ?? id

const isOn = (value: unknown): boolean => value === true || /^[1yt]/i.test(String(value))

/** The member who made the choices that this phone keeps. */
const CHOOSER = 'notifymember'

/** What was set on this phone, unless it was somebody else who did. */
function kept(): Record<string, unknown> {
  const settings = useSettingsService()
  const [chooser, member] = [settings.get(CHOOSER), useLoginService().getMember()?.id]
  const isOthers = chooser !== undefined && member !== undefined && !sameId(chooser, member)
  return (!isOthers && settings.get<Record<string, unknown>>('notify')) || {}
}

/** Adds to them; true when that changes anything. */
export function keepChoices(choices: Record<string, boolean>): boolean {
  const settings = useSettingsService()
  const before = kept()
  settings.set('notify', { ...before, ...choices })
  settings.set(CHOOSER, useLoginService().getMember()?.id ?? settings.get(CHOOSER))
  const isNew = Object.keys(choices).some((key) => choices[key] !== before[key])
  if (isNew) settings.save()
  return isNew
}

/**
 * What the member wants to hear of, by channel: as set on this phone, else as the account has it for mailings.
 * A channel that is new to the phone is on, unless all others are off.
 */
export function channelChoices(): Record<string, boolean> {
  const mailings = useLoginService().getMember()?.messages
  const set = Object.entries(kept())
  const choices: Record<string, boolean> = {}
  for (const [key, value] of set) choices[key] = isOn(value)
  if (mailings) {
    choices.message ??= (mailings.league || 'Y') === 'Y'
    choices.promos ??= mailings.qor === 'Y'
  }
  const isWanted = !set.length || set.some(([, value]) => isOn(value))
  for (const key of useSettingsService().channels.map(channelKey)) choices[key] ??= isWanted
  return choices
}
