/*
 * Lets good moments add up and checks when a member is asked for a rating. The function from
 * `start` returns the total of questions so far, the app's own and the system's together, so the
 * same count serves each kind of phone.
 */
import { expect, it, vi } from 'vitest'
import { useSettingsService } from '@/app/settings/SettingsService'
import { ask } from '@/components/layout/popup'
import { useURLService } from '@/components/links/URLService'
import { type Phone, type PhoneKind, installPhone } from '../../../local/phone'
import { useRateAppService } from './RateAppService'

vi.mock('@/components/layout/popup')

let phone: Phone

async function start(kind: PhoneKind) {
  phone = installPhone(kind)
  vi.mocked(ask).mockReset()
  await vi.waitUntil(() => useSettingsService().started)
  return async (moments: number) => {
    for (let moment = 0; moment < moments; moment++) await useRateAppService().promptForRating()
    return vi.mocked(ask).mock.calls.length + phone.shown.ratings
  }
}

it('asks at the fifth good moment, again after "later", and never after "no"', async () => {
  const enjoy = await start('samsung')
  vi.mocked(ask).mockResolvedValue('later' as never)
  expect([await enjoy(4), await enjoy(1)]).toEqual([0, 1])
  vi.mocked(ask).mockResolvedValue('never' as never)
  // "Later" put the counter back to 0, so four moments leave the total at 1 and the fifth makes it
  // 2. "Never" stores -1, and twelve more add nothing.
  expect([await enjoy(4), await enjoy(1), await enjoy(12)]).toEqual([1, 2, 2])
})

it.each<[PhoneKind, string]>([
  ['google', 'market://details?id=com.qorvanta.golf.razevivez'],
  ['amazon', 'amzn://apps/android?asin=B000000001'],
])('opens the page for reviews in the store that installed the app: %s', async (kind, page) => {
  const enjoy = await start(kind)
  vi.mocked(ask).mockResolvedValue('rate' as never)
  const open = vi.spyOn(useURLService(), 'open').mockResolvedValue(true)
  // After "rate" the counter runs on past 5, and only exactly 5 asks, so twelve moments bring one
  // question.
  expect(await enjoy(12)).toBe(1)
  expect(open).toHaveBeenCalledWith(page)
})

it('leaves the question to the system on an iPhone', async () => {
  const enjoy = await start('iphone')
  expect(await enjoy(12)).toBe(1)
  expect(ask).not.toHaveBeenCalled()
})
