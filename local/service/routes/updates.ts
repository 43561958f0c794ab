import { Refusal, type Answer, type Ask, type Route } from '../types'

/** Oldest app build that the newest page content still runs in, by update channel. */
const LOWEST_BUILD = new Map([
  ['production', '23.08.23'],
  ['beta', '23.09.01'],
])

export const routes: Route[] = [
  { method: 'POST', path: '/deploy/channels/:channel/check-device', needs: 'open', answer: checkDevice },
]

function checkDevice({ parts, json }: Ask): Answer {
  const lowest = LOWEST_BUILD.get(parts.channel!)
  if (!lowest) throw new Refusal({ message: 'Unknown channel' })
  const { device } = (json ?? {}) as { device?: { binary_version?: string; snapshot?: string } }
  const build = device?.binary_version ?? device?.snapshot
  if (typeof build !== 'string') throw new Refusal({ message: 'No device described' })
  return { data: { compatible: build >= lowest } }
}
