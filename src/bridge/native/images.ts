import { Capacitor } from '@capacitor/core'
import { Directory, Filesystem } from '@capacitor/filesystem'
import type { ImageCacheFacility } from '@/bridge/types'
import { fetchFile } from './fetchFile'
import { ignoreFailure } from './subscription'

const folder = { path: 'images', directory: Directory.Cache }
const file = (name: string) => ({ ...folder, path: `${folder.path}/${name}` })

/** Keeps the end of long addresses, where they differ: file names have 255 characters at most. */
const nameOf = (address: string) => encodeURIComponent(address).replaceAll('%', '_').slice(-200)

/** Stores images in the app's cache folder, which the system clears when the device is full. */
export function imageCache(): ImageCacheFacility {
  /** The cached images by file name, oldest first. */
  const images = new Map<string, { uri: string; size: number }>()
  const downloads = new Map<string, Promise<void>>()
  let quota = 0

  const size = () => [...images.values()].reduce((sum, image) => sum + image.size, 0)

  async function fetchImage(address: string): Promise<void> {
    const { data, type } = await fetchFile(address)
    // Some servers answer "not found" with a page. Storing that would hide the image for good.
    if (!type.startsWith('image/')) throw new Error(`Not an image: ${type}`)
    const name = nameOf(address)
    const { uri } = await Filesystem.writeFile({ ...file(name), data, recursive: true })
    images.set(name, { uri, size: data.length * 0.75 })
    makeRoom()
  }

  function makeRoom(): void {
    for (const name of [...images.keys()]) {
      if (size() <= quota) return
      images.delete(name)
      // The phone may have deleted the file already.
      ignoreFailure(Filesystem.deleteFile(file(name)))
    }
  }

  return {
    privateFolder: false,
    async start({ quotaBytes }) {
      quota = quotaBytes
      const { files } = await Filesystem.readdir(folder).catch(async () => {
        await Filesystem.mkdir({ ...folder, recursive: true })
        return { files: [] }
      })
      for (const { name, uri, size } of files.sort((a, b) => a.mtime - b.mtime))
        images.set(name, { uri, size })
    },
    isCached: async (address) => images.has(nameOf(address)),
    async read(address) {
      const image = images.get(nameOf(address))
      if (!image) throw new Error('Not cached.')
      return Capacitor.convertFileSrc(image.uri)
    },
    store(address) {
      // Several rows may show the same golfer: download the photo only once.
      const running = downloads.get(address) ?? fetchImage(address).finally(() => downloads.delete(address))
      downloads.set(address, running)
      return running
    },
    size,
    async clear() {
      images.clear()
      await Filesystem.rmdir({ ...folder, recursive: true })
    },
  }
}
