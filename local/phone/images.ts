import type { ImageCacheFacility } from '@/bridge'
import type { Answer } from './trouble'

/** Plays the phone's image cache. It keeps the images in memory until the page is closed. */
export function createImages(answer: Answer): ImageCacheFacility {
  const images = new Map<string, string>()
  return {
    privateFolder: false,
    start: () => answer('images.start', () => {}),
    isCached: (address) => answer('images.isCached', () => images.has(address)),
    read: (address) =>
      answer('images.read', () => {
        const image = images.get(address)
        if (!image) throw new Error('Not cached.')
        return image
      }),
    store: (address) =>
      answer('images.store', async () => {
        const reply = await fetch(address)
        if (!reply.ok) throw new Error(`Status ${reply.status}`)
        images.set(address, await asDataAddress(await reply.blob()))
      }),
    size: () => [...images.values()].reduce((sum, image) => sum + image.length, 0),
    clear: () => answer('images.clear', () => images.clear()),
  }
}

function asDataAddress(image: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(reader.result as string)
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(image)
  })
}
