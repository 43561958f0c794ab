/*
 * Runs `showCached` on a bare `img` element and reads back its `src` and class. The phone's cache
 * is replaced by a set that starts with "old.png", so the address decides whether a picture is
 * already stored.
 */
import { expect, it, vi } from 'vitest'
import { installPhone } from '../../local/phone'
import { showCached } from './cachedImage'

function start() {
  const phone = installPhone('google')
  const kept = new Set(['old.png'])
  Object.assign(phone.bridge.images!, {
    isCached: async (address: string) => kept.has(address),
    store: vi.fn(async (address: string) => void kept.add(address)),
    // The prefix shows whether the stored copy or the address itself reached `src`.
    read: async (address: string) => `copy-of-${address}`,
  })
  return { phone, image: document.createElement('img') }
}

const seen = (image: HTMLImageElement) => [image.getAttribute('src'), image.className]

it('saves a picture before it shows it, and saves it only once', async () => {
  const { phone, image } = start()
  await showCached(image, 'new.png')
  expect(seen(image)).toEqual(['copy-of-new.png', 'cache-loaded'])
  await showCached(image, 'new.png')
  expect(phone.bridge.images!.store).toHaveBeenCalledTimes(1)
})

it('never shows the picture of the golfer who was in this row before', async () => {
  const { phone, image } = start()
  let answer = () => {}
  phone.bridge.images!.store = () => new Promise((resolve) => (answer = resolve))
  const late = showCached(image, 'new.png')
  // By now the first call has passed `isCached` and waits in `store`, so `answer` is that
  // promise's `resolve`.
  await Promise.resolve()
  await showCached(image, 'old.png')
  // The late call goes on, finds that "old.png" is wanted now, and leaves the image alone.
  answer()
  await late
  expect(seen(image)).toEqual(['copy-of-old.png', 'cache-loaded'])
})

it('marks a picture that can’t be loaded, and works without a cache', async () => {
  const { phone, image } = start()
  phone.bridge.images!.store = () => Promise.reject(new Error('404'))
  await showCached(image, 'new.png')
  // A failed copy leaves `src` as it was, and this image had none.
  expect(seen(image)).toEqual([null, 'cache-failed'])
  phone.bridge.images = undefined
  await showCached(image, 'new.png')
  expect(seen(image)).toEqual(['new.png', 'cache-loaded'])
})
