import { logger } from '@/app/logger'
import { useSettingsService } from '@/app/settings/SettingsService'
import { bridge } from '@/bridge'
import type { Channel, PushState } from './pushState'

const log = logger('PushNotifyService')

/** Android sorts messages into channels since version 8. */
const FIRST_WITH_CHANNELS = 8

/** Creates the game's channels on the phone and removes others. Reads how the member has set each one there. */
export async function syncChannels({ service }: PushState): Promise<void> {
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
      // A channel gets its new name only when it is created again.
      if (former?.name !== name) void create(plain(channel)).catch(warn(id))
    }
    for (const id of held.keys()) void remove(id).catch(warn(id))
  } catch (reason) {
    log.warn('[PUSH] Channels not known:', reason)
  }
}

const plain = ({ qorid: _, ...channel }: Channel) => channel
