import { beforeEach, expect, it, vi } from 'vitest'
import { shell } from '../../../tests/nativeShell'
import { startGameServer } from '../../../tests/gameServer'
import { updateFacility } from './updates'

const APP = 'com.qorvanta.golf.razevivez'
const next = vi.fn()
const reload = vi.fn()
let running: string | null
let held: string[]
let blocked: string[]

beforeEach(() => {
  running = null
  ;[held, blocked] = [[], []]
  next.mockReset()
  reload.mockReset()
  shell.answers = {
    'LiveUpdate.getCurrentBundle': () => ({ bundleId: running }),
    'LiveUpdate.getVersionName': () => ({ versionName: '23.8.23' }),
    'LiveUpdate.getBlockedBundles': () => ({ bundleIds: blocked }),
    'LiveUpdate.getDownloadedBundles': () => ({ bundleIds: held }),
    'LiveUpdate.downloadBundle': ({ bundleId }: { bundleId: string }) => void held.push(bundleId),
    'LiveUpdate.setNextBundle': next,
    'LiveUpdate.reload': reload,
    'LiveUpdate.ready': () => ({}),
    'LiveUpdate.deleteBundle': ({ bundleId }: { bundleId: string }) =>
      void (held = held.filter((one) => one !== bundleId)),
  }
})

/** The game's server offers this content. */
async function offered(snapshot: string, url = `https://golf.example/${snapshot}.zip`) {
  const { replies } = startGameServer()
  replies['/google/latest'] = { snapshot, url, signature: 'c2lnbmVk' }
  const updates = updateFacility()
  await updates.start(APP, 'https://golf.example')
  return { updates, isNewer: await updates.check(APP, 'google') }
}

it.each<[string, () => void, string | undefined, string]>([
  ['newer content', () => {}, undefined, 'true'],
  ['content that runs already', () => (running = '23.09.01'), undefined, 'false'],
  ['content that has failed to start', () => blocked.push('23.09.01'), undefined, 'false'],
  ['content without https', () => {}, 'http://golf.example/23.09.01.zip', 'false'],
])('%s counts as newer: %s', async (_, prepare, url, expected) => {
  prepare()
  expect((await offered('23.09.01', url)).isNewer).toBe(expected)
})

it.each([
  ['Signature verification failed.', 'true', 'false'],
  ['bundle already exists.', 'true', 'done'],
])('a download that ends with "%s"', async (reason, downloaded, extracted) => {
  const { updates } = await offered('23.09.01')
  shell.answers['LiveUpdate.downloadBundle'] = () => Promise.reject(new Error(reason))
  expect(await updates.download(APP, () => {})).toBe(downloaded)
  expect(await updates.extract(APP, () => {})).toBe(extracted)
})

it('restarts with the newest content, and returns to the old one if that fails', async () => {
  held = ['23.08.30', '23.09.01']
  running = '23.08.30'
  const updates = updateFacility()
  await updates.redirect(APP)
  expect(next.mock.calls).toEqual([[{ bundleId: '23.09.01' }]])

  reload.mockRejectedValue(new Error('No'))
  await expect(updates.redirect(APP)).rejects.toThrow('No')
  expect(next).toHaveBeenLastCalledWith({ bundleId: '23.08.30' })

  running = '23.09.01'
  await expect(updates.redirect(APP)).rejects.toThrow('No newer page')
  await updates.ready()
  expect(held).toEqual(['23.09.01'])
})
