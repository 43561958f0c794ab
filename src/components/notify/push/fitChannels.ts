import { logger } from '@/app/logger'
import { useSettingsService } from '@/app/settings/SettingsService'
import { bridge } from '@/bridge'
import type { Channel, PushState } from './pushState'

const log = logger('PushNotifyService')

/** The first Android that sorts messages into channels. */
const FIRST_WITH_CHANNELS = 8

/**
 * Gives the phone the channels of the game. What the member has set for one on the phone stays, and is known here
 * from then on.
 */
export async function fitChannels({ service }: PushState): Promise<void> {
  const settings = useSettingsService()
  const options = service && settings.notifications[service]
  const { push, platform } = bridge()
  if (!options || !options.hasChannels || !push?.channels) return
  if (!(parseInt(platform.version) >= FIRST_WITH_CHANNELS)) {
    options.hasChannels = false
    return
  }
  const { list, create, remove } = push.channels
  const warn = (id: string) => (reason: unknown) => log.warn(`[PUSH:${id}]`, reason)
  try {
    const held = new Map((await list()).map((channel) => [channel.id, channel]))
    for (const channel of settings.channels as Channel[]) {
      const { id, name, description } = channel
      const former = held.get(id)
      held.delete(id)
      Object.assign(channel, former, { name, description })
      // A new one; or a new name, which it gets only by being made again.
      if (former?.name !== name) void create(plain(channel)).catch(warn(id))
    }
    for (const id of held.keys()) void remove(id).catch(warn(id))
  } catch (reason) {
    log.warn('[PUSH] Channels not known:', reason)
  }
}

const plain = ({ qorid: _, ...channel }: Channel) => channel
