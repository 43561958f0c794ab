import { Capacitor } from '@capacitor/core'
import { Directory, Filesystem } from '@capacitor/filesystem'
import type { ImageCacheFacility } from '@/bridge/types'
import { fetchFile } from './fetchFile'
import { wish } from './subscription'

const folder = { path: 'images', directory: Directory.Cache }
const file = (name: string) => ({ ...folder, path: `${folder.path}/${name}` })

/** A file's name may have 255 characters; what tells two pictures apart stands at the end. */
const nameOf = (address: string) => encodeURIComponent(address).replaceAll('%', '_').slice(-200)

/** Pictures as files in the folder that the system empties when the device is full. */
export function imageCache(): ImageCacheFacility {
  /** The oldest first. */
  const images = new Map<string, { uri: string; size: number }>()
  const arriving = new Map<string, Promise<void>>()
  let quota = 0

  const size = () => [...images.values()].reduce((sum, image) => sum + image.size, 0)

  async function fetchImage(address: string): Promise<void> {
    const { data, type } = await fetchFile(address)
    // A page that says "not found", kept as the picture, would stand in its place for good.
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
      // The system may have taken it already.
      wish(Filesystem.deleteFile(file(name)))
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
      // Two rows may ask for the same golfer at once.
      const running = arriving.get(address) ?? fetchImage(address).finally(() => arriving.delete(address))
      arriving.set(address, running)
      return running
    },
    size,
    async clear() {
      images.clear()
      await Filesystem.rmdir({ ...folder, recursive: true })
    },
  }
}
