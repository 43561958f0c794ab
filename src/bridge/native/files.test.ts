import { beforeEach, expect, it, vi } from 'vitest'
import { shell } from '../../../tests/nativeShell'
import { documents } from './documents'
import { imageCache } from './images'

const photo = (number: number) => `https://golf.example/photos/${number}.jpg?size=small`

/** The files on the test's phone: text by path. */
let files: Map<string, string>
const reply = { status: 200, type: 'image/jpeg' }
const fetched = vi.fn(() => ({
  status: reply.status,
  headers: { 'Content-Type': reply.type },
  data: 'A'.repeat(400),
}))

beforeEach(() => {
  files = new Map()
  fetched.mockClear()
  Object.assign(reply, { status: 200, type: 'image/jpeg' })
  const uri = (path: string) => `file:///cache/${path}`
  shell.answers = {
    'CapacitorHttp.get': fetched,
    'Filesystem.readdir': ({ path }: { path: string }) => ({
      files: [...files.keys()].map((file, index) => ({
        name: file.slice(path.length + 1),
        uri: uri(file),
        size: 300,
        mtime: index,
      })),
    }),
    'Filesystem.writeFile': ({ path, data }: { path: string; data: string }) => {
      files.set(path, data)
      return { uri: uri(path) }
    },
    'Filesystem.deleteFile': ({ path }: { path: string }) => void files.delete(path),
  }
})

it('downloads an image once and keeps it for the next start', async () => {
  const images = imageCache()
  await images.start({ quotaBytes: 10_000 })
  await Promise.all([images.store(photo(7)), images.store(photo(7))])
  expect(fetched).toHaveBeenCalledOnce()

  const next = imageCache()
  await next.start({ quotaBytes: 10_000 })
  expect([await next.isCached(photo(7)), await next.isCached(photo(8))]).toEqual([true, false])
  expect(await next.read(photo(7))).toBe(await images.read(photo(7)))
  expect(next.size()).toBe(300)
})

it('deletes the oldest images when the quota is reached', async () => {
  const images = imageCache()
  await images.start({ quotaBytes: 700 })
  for (const number of [1, 2, 3]) await images.store(photo(number))
  expect(await Promise.all([1, 2, 3].map((number) => images.isCached(photo(number))))).toEqual([
    false,
    true,
    true,
  ])
  expect(files.size).toBe(2)
})

it('doesn’t store a page in place of an image', async () => {
  const images = imageCache()
  await images.start({ quotaBytes: 700 })
  reply.type = 'text/html'
  await expect(images.store(photo(1))).rejects.toThrow()
  reply.type = 'image/jpeg'
  await images.store(photo(1))
  expect(await images.isCached(photo(1))).toBe(true)
})

it('opens a document in another app, or rejects with a code', async () => {
  const opened = vi.fn()
  shell.answers['FileOpener.open'] = opened
  await documents.open('https://golf.example/files/Rules%20of%20play.pdf?v=2')
  expect(opened).toHaveBeenCalledWith({ filePath: 'file:///cache/documents/Rules-of-play.pdf' })

  opened.mockRejectedValue(Object.assign(new Error('Activity not found'), { code: '8' }))
  await expect(documents.open('https://golf.example/rules.pdf')).rejects.toThrow(/: #\d* NO_READER$/)
  reply.status = 404
  await expect(documents.open('https://golf.example/rules.pdf')).rejects.toThrow(/: #\d* NOT_FOUND$/)
})
