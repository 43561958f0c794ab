import { sameId } from '@/app/readers'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useLoginService } from '@/components/login/LoginService'
import type { Channel } from './pushState'

/** The channel's name on the game's server and in the member's settings. */
const channelKey = ({ qorid, id }: Channel): string => qorid ?? id

const isOn = (value: unknown): boolean => value === true || /^[1yt]/i.test(String(value))

/** Setting with the id of the member who made the choices in `notify`. */
const CHOICES_OF = 'notifymember'

/** The member whose choices count. After signing out, it is the one who chose last. */
const chooser = () =>
  useLoginService().getMember()?.id ?? useSettingsService().get<number | string>(CHOICES_OF)

/**
 * Customer service has barred the member from league messages. The channel is then off, but that isn't the member's
 * choice: when the bar is lifted, their own one must apply again.
 */
const isBarred = () => useLoginService().getMember()?.messages?.league === 'X'

/** The setting that keeps this member's choices while another member uses the phone. */
const setAside = (member: unknown) => `notify.${String(member)}` as const

/** The member's choices that are stored on this phone. */
function storedChoices(): Record<string, unknown> {
  const settings = useSettingsService()
  const [owner, member] = [settings.get(CHOICES_OF), chooser()]
  const isOther = owner !== undefined && !sameId(owner, member)
  return settings.get<Record<string, unknown>>(isOther ? setAside(member) : 'notify') ?? {}
}

/** Stores these choices beside the others. Returns true if any of them is new. */
export function storeChoices(choices: Record<string, boolean>): boolean {
  const settings = useSettingsService()
  const before = storedChoices()
  if (isBarred()) {
    const { message: _, ...others } = choices
    choices = others
  }
  const [owner, member] = [settings.get(CHOICES_OF), chooser()]
  if (owner !== undefined && !sameId(owner, member)) settings.set(setAside(owner), settings.get('notify'))
  settings.set('notify', { ...before, ...choices })
  settings.set(CHOICES_OF, member)
  const isNew = Object.keys(choices).some((key) => choices[key] !== before[key])
  if (isNew) settings.save()
  return isNew
}

/**
 * Whether each channel is on. Choices made on this phone come first, then those for mail in the account. A channel
 * without any is on, unless all others are off.
 */
export function channelChoices(): Record<string, boolean> {
  const mailings = useLoginService().getMember()?.messages
  const stored = Object.entries(storedChoices())
  const choices: Record<string, boolean> = {}
  for (const [key, value] of stored) choices[key] = isOn(value)
  if (mailings) {
    choices.message ??= (mailings.league || 'Y') === 'Y'
    choices.promos ??= mailings.qor === 'Y'
  }
  if (isBarred()) choices.message = false
  const isOnByDefault = !stored.length || stored.some(([, value]) => isOn(value))
  for (const key of useSettingsService().channels.map(channelKey)) choices[key] ??= isOnByDefault
  return choices
}
