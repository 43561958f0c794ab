/*
 * Runs the campaign service through restarts of the app on a simulated phone. A start gives it a
 * new pinia, so it loses what it held in memory and must rely on what it stored before. Fake
 * timers also move `Date.now()`, from which the service works out the age of its answer and with
 * which it dates a new one.
 */
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { installPhone, type PhoneKind } from '../../../local/phone'
import { useCampaignTrackingService } from './CampaignTrackingService'

const MINUTE = 60_000
const DAY = 24 * 60 * MINUTE
const ad = {
  'iad-campaign-id': 123,
  'iad-org-name': 'Qorvanta',
  'click-date': '2026-06-01',
  'iad-keyword': null,
}

/** Starts the app on this kind of phone. Data stored by an earlier start is still there. */
function start(kind: PhoneKind, attribution: typeof ad | null = null) {
  const phone = installPhone(kind, { attribution })
  setActivePinia(createPinia())
  return { phone, campaign: useCampaignTrackingService() }
}

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => vi.useRealTimers())

it('asks an iPhone once, and reports its answer for 30 days', async () => {
  const { campaign } = start('iphone', ad)
  expect(await campaign.init()).toBe(true)
  expect(campaign.getData()).toBe('campaign id=123\norg name=Qorvanta\nclick date=2026-06-01')

  // Exactly 30 days still count, because the service compares with "greater than". One millisecond
  // later, `later` goes on reporting the ad it holds in memory, while a new start finds the answer
  // too old. That start returns false without asking, although its phone has an ad.
  vi.setSystemTime(Date.now() + 30 * DAY)
  const later = start('iphone').campaign
  expect(await later.init()).toBe(true)
  vi.setSystemTime(Date.now() + 1)
  expect(later.getData()).toContain('123')
  const last = start('iphone', ad).campaign
  expect(await last.init()).toBe(false)
  expect(last.getData()).toBe('')
})

it('reports no ad on other phones', async () => {
  const { campaign } = start('google', ad)
  expect(await campaign.init()).toBe(false)
  expect(campaign.getData()).toBe('')
})

it('asks again if an older version of the app could not ask, but not after the answer "no ad"', async () => {
  const old = start('iphone')
  // Without `attribution` the service stores "no ad" but counts no attempt. That missing count
  // makes the next start ask.
  old.phone.bridge.attribution = undefined
  expect(await old.campaign.init()).toBe(false)
  const updated = start('iphone', ad).campaign
  expect(await updated.init()).toBe(true)

  updated.reset()
  // Here the phone was asked and knew no ad, so one attempt is stored and the next start keeps
  // that answer.
  expect(await start('iphone').campaign.init()).toBe(false)
  expect(await start('iphone', ad).campaign.init()).toBe(false)
})

it.each([
  ['tries five times, five minutes apart', { code: 0 }, 5],
  ['gives up at once when the member does not allow tracking', { code: '1' }, 1],
])('%s', async (_, reason, lookups) => {
  const { phone, campaign } = start('iphone', ad)
  phone.fail('attribution.read', reason)
  const read = vi.spyOn(phone.bridge.attribution!, 'read')
  await expect(campaign.init()).rejects.toThrow('Lookup failure.')
  // An hour leaves room for more than the four retries, due after 5, 10, 15 and 20 minutes, so a
  // sixth lookup would show up here.
  await vi.advanceTimersByTimeAsync(60 * MINUTE)
  expect(read).toHaveBeenCalledTimes(lookups)
  phone.mend('attribution.read')
  // Giving up is stored as "no ad", so a working phone changes nothing until `reset` clears the
  // answer and the attempts.
  expect(await campaign.init()).toBe(false)
  campaign.reset()
  expect(await campaign.init()).toBe(true)
})
