import type { Directive } from 'vue'
import { bridge, type ImageCacheFacility } from '@/bridge'
import { logger } from './logger'

const log = logger('CachedImage')

/**
 * The address that each image should show. Rows of a list are reused for other golfers. A picture that arrives late
 * may belong to the row's former golfer and must not be shown.
 */
const wanted = new WeakMap<HTMLImageElement, string>()

const states = ['cache-loading', 'cache-loaded', 'cache-failed']

function mark(image: HTMLImageElement, state: string): void {
  image.classList.remove(...states)
  image.classList.add(state)
}

/**
 * Shows a picture from the device's image cache, so that it also appears offline. The image's class tells the state:
 * "cache-loading", "cache-loaded" or "cache-failed".
 */
export async function showCached(image: HTMLImageElement, address?: string | null): Promise<void> {
  wanted.set(image, address ?? '')
  const { images } = bridge()
  if (!address) return mark(image, 'cache-failed')
  if (!images) {
    image.src = address
    return mark(image, 'cache-loaded')
  }
  mark(image, 'cache-loading')
  const copy = await cachedCopy(images, address)
  if (wanted.get(image) !== address) return
  if (copy) image.src = copy
  mark(image, copy ? 'cache-loaded' : 'cache-failed')
}

async function cachedCopy(images: ImageCacheFacility, address: string): Promise<string | undefined> {
  try {
    if (!(await images.isCached(address))) await images.store(address)
    return await images.read(address)
  } catch (reason) {
    log.warn(`[CACHE] Cannot show: ${address}`, reason)
    return undefined
  }
}

/** Use it instead of `src`: `<img v-cached="golfer.photo" />`. */
export const vCached: Directive<HTMLImageElement, string | null | undefined> = {
  mounted: (image, { value }) => void showCached(image, value),
  updated(image, { value, oldValue }) {
    if (value !== oldValue) void showCached(image, value)
  },
}
