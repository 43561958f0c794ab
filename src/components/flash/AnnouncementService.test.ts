/*
 * Sends notices through the event bus and directly through the service, and records each list of
 * messages that gets flashed. The clock is set by hand, so that expiry can be tested without
 * waiting.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { broadcast, listen } from '@/app/events'
import { own } from '@/components/flash'
import { useAnnouncementService } from './AnnouncementService'
import { announcementText } from './announcementText'
import { useFlashService, type FlashMessage } from './FlashService'

const HOUR = 3_600_000
const flashed: FlashMessage[][] = []
/**
 * Empties the record while reading it, so each check sees only what came since the last one.
 */
const texts = () => flashed.splice(0).map((messages) => messages.map(({ text }) => String(text)))
/** The member closes all notices. */
const closeAll = () => {
  useFlashService().publish([])
  flashed.length = 0
}

beforeEach(() => {
  flashed.length = 0
  listen('flash:message', (messages) => flashed.push([...(messages as FlashMessage[])]))
  // Only the date is faked; timers keep running as usual.
  vi.useFakeTimers({ toFake: ['Date'] })
  return () => vi.useRealTimers()
})

it('shows a notice once in 12 hours, and anew after the next sign-in', () => {
  const announcements = useAnnouncementService()
  const arrive = (text: unknown) => broadcast('reply:announcement', text)
  arrive('Signups&nbsp;end soon.')
  arrive({ content: '<p>Signups end soon.</p>' })
  // Each text is marked as shown within the loop, so the second "Photos are here." in the same
  // list is skipped.
  arrive(['Signups end soon.', 'Photos are here.', 'Photos are here.', 'So is the sun.'])
  arrive('<p> </p>')
  // The first notice stays beside the new ones, because it won't come again.
  expect(texts()).toEqual([
    ['Signups end soon.'],
    ['Signups end soon.', 'Photos are here.', 'So is the sun.'],
  ])

  closeAll()
  vi.setSystemTime(Date.now() + 12 * HOUR)
  arrive('Photos are here.')
  // Signing out forgets what was shown, so the same notice appears again although no time has
  // passed.
  broadcast('event:logout')
  arrive('Photos are here.')
  expect(texts()).toEqual([['Photos are here.'], ['Photos are here.']])
  closeAll()

  const injured = own`${'Ann & Bob'} is injured. <a data-run="trade">Trade him</a>`
  // Marking a text as shown without showing it keeps the next call silent, and the count stays 1.
  announcements.nowShown('Ann')
  announcements.show('Ann')
  announcements.show(injured, { level: 'warning', icon: 'clock', maxAge: HOUR })
  expect([
    announcements.hasShown('Ann'),
    announcements.hasShown(injured),
    announcements.hasShown(''),
  ]).toEqual([1, 1, 0])
  expect(flashed).toEqual([[{ level: 'warning', icon: 'clock', text: injured }]])
  // A notice has expired as soon as its maxAge is reached, not just after it.
  vi.setSystemTime(Date.now() + HOUR)
  expect(announcements.hasShown(injured)).toBe(0)
})

it.each([
  ['<p><strong>Now open</strong></p>', 'Now open'],
  ['<div>One</div> <div class="x">Two</div>', 'One<br>Two'],
  ['<p>One</p>\n<p>Two</p>', 'One<br><br>Two'],
  ['<h2> News </h2> <p><font size="2">Read</font> on.</p><br>', '<strong>News</strong><br><br>Read on.'],
])('%s is shown as %s', (markup, shown) => {
  expect(announcementText(markup)).toBe(shown)
})
