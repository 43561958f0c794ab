/*
 * Checks which notice wins on the lineup screen by running the composable inside a mounted stub
 * screen, with server replies that depend on a scene. Each test changes the lineup or the replies
 * first and then calls `showNotices`, which chooses from the state at that moment. Flash notices
 * come back through `flash:message` events, which `said()` turns into plain text, while the
 * scoring notice is read from the phone's toasts.
 */
import { expect, it, vi } from 'vitest'
import { computed, createApp, defineComponent, h, provide, ref } from 'vue'
import { HOUR } from '@/app/clock/calendar'
import { listen } from '@/app/events'
import { $flash } from '@/components/flash'
import { useAnnouncementService } from '@/components/flash/AnnouncementService'
import type { FlashMessage } from '@/components/flash/FlashService'
import { useLoginService } from '@/components/login/LoginService'
import { usePlayerScheduleService } from '@/components/player/PlayerScheduleService'
import type { TradeTeam } from '@/components/team/trade/TradeService'
import { useTradeService } from '@/components/team/trade/TradeService'
import { teamKey, type TeamFrame } from '@/components/team/useTeam'
import { installPhone } from '../../../../local/phone'
import { playAs } from '../../../../tests/playAs'
import { useLineupNotices } from './useLineupNotices'

const CAP = '$1.5 over the $100 salary cap.'
const NEWS = 'The clubhouse is open.'
const INJURY = 'Alden Marsh – Out: wrist'
const BENCHSAFE = 'Protect your lineup with Benchsafe℠'

/** Sets up a team's lineup screen in this scene. `said()` returns the texts of its notices. */
async function showLineup(scene: string) {
  const { replies, sent } = await playAs('rowan', '1501', scene)
  const shown = ref<FlashMessage[]>([])
  // Each event replaces the whole list, so an empty one means that the notice has gone.
  listen('flash:message', (messages) => (shown.value = messages as FlashMessage[]))
  const lineup = (await useTradeService().getRoster()) as TradeTeam
  // Drops the injuries that come with the scene, so that only those set by a test count.
  for (const { player } of lineup.roster) delete player?.status?.injured
  // The lineup only marks a golfer as injured. `showInjury` fetches the text from this reply,
  // where "Marsh, Alden" becomes "Alden Marsh" in the notice.
  replies[`/player/${lineup.roster[0]!.player!.id}`] = {
    player: { name: 'Marsh, Alden', status: [{ name: 'Injured', headline: 'Out: wrist' }] },
  }

  const tournaments = ref(await usePlayerScheduleService().findByWeek())
  // Assigned while `mount` runs the setup of `Screen`, so it can't be read before that.
  let notices!: ReturnType<typeof useLineupNotices>
  const Screen = defineComponent(() => {
    notices = useLineupNotices({
      isInView: () => true,
      lineup: () => lineup,
      isConfirmation: false,
      tournaments,
    })
    return () => h('div')
  })
  const frame = {
    teamId: '1501',
    team: computed(() => useLoginService().getSelectedTeam()),
    // Must be truthy, or `needsBenchsafe` never lets the offer through.
    hasBSF: () => ({ name: 'Benchsafe' }),
  } as unknown as TeamFrame
  const app = createApp(
    defineComponent(() => {
      // The frame comes from a parent component, since a Vue component can't inject what it
      // provides itself.
      provide(teamKey, frame)
      return () => h(Screen)
    }),
  )
  app.mount(document.createElement('div'))
  // Tags are removed because the Benchsafe offer contains a link. Two notices at once would be
  // joined by a comma and fail the comparison.
  const said = () => shown.value.map(({ text }) => String(text).replace(/<[^>]*>/g, '')).join()
  return { lineup, replies, sent, said, ...notices }
}

const situations = {
  'over the cap': (lineup: TradeTeam) => (lineup.salarytotal = '101.5'),
  'an announcement': (lineup: TradeTeam) => Object.assign(lineup, { announcement: NEWS }),
  'an announcement that was read': (lineup: TradeTeam) => {
    useAnnouncementService().nowShown(NEWS)
    Object.assign(lineup, { announcement: NEWS })
  },
  'an injured golfer': ({ roster }: TradeTeam) => {
    roster[0]!.player!.status = { injured: 'Out' }
  },
  'an injury that was reported': ({ roster }: TradeTeam) => {
    roster[0]!.player!.status = { injured: 'Out' }
    // The golfer stays injured but counts as reported, so the injury notice is skipped and
    // Benchsafe can still be offered.
    useAnnouncementService().nowShown(roster[0]!.player!.name)
  },
  'Benchsafe already': (lineup: TradeTeam) => Object.assign(lineup, { protected: true }),
}

// The order of the situations in a row doesn't matter, only their priorities. A string must match
// the whole text, and an empty one means that no notice is shown.
it.each<[(keyof typeof situations)[], scene: string, said: string | RegExp]>([
  [['an injured golfer', 'an announcement', 'over the cap'], 'closing', CAP],
  [['an injured golfer', 'an announcement'], 'closing', NEWS],
  [['an injured golfer', 'an announcement that was read'], 'closing', INJURY],
  [['an injury that was reported'], 'closing', BENCHSAFE],
  [['an injury that was reported'], 'trading', ''],
  // Play has begun, so it is too late to replace the golfer.
  [['an injured golfer'], 'flex', BENCHSAFE],
  [['an injury that was reported', 'Benchsafe already'], 'closing', /^Roster selection ends/],
  [[], 'closing', /^Roster selection ends in \d+ minutes$/],
  [['an announcement that was read'], 'closing', /^Roster selection ends/],
])('shows the most important notice and doesn’t replace it: %s, %s', async (names, scene, expected) => {
  const { lineup, showNotices, said } = await showLineup(scene)
  for (const name of names) situations[name](lineup)
  // On a slow connection, the notice about the calendar is shown before the lineup has loaded.
  await showNotices()
  // With the loaded lineup, a notice of higher priority may replace the one about the calendar.
  await showNotices(lineup)
  expect(said()).toEqual(typeof expected === 'string' ? expected : expect.stringMatching(expected))
  const before = said()
  // Without a lineup only the calendar can speak, and its priority of 1 is too low to replace,
  // say, the cap notice with 5.
  await showNotices()
  expect(said()).toBe(before)
})

it('warns of a golfer who is out, also if another one before is only slightly hurt', async () => {
  const { lineup, replies, showNotices, said } = await showLineup('trading')
  for (const [place, headline] of ['Probable: wrist', 'Out: knee'].entries()) {
    const player = lineup.roster[place]!.player!
    player.status = { injured: 'Injured' }
    replies[`/player/${player.id}`] = {
      player: { name: 'Ash, Rob', status: [{ name: 'Injured', headline }] },
    }
  }
  // Each call looks at one injured golfer. The first call remembers the one who is "Probable" and
  // finds nothing to say about him, so the second call reaches the one who is "Out".
  await showNotices(lineup)
  await showNotices(lineup)
  expect(said()).toBe('Rob Ash – Out: knee')
})

it('doesn’t replace notices of other parts of the app', async () => {
  const { said, showNotices } = await showLineup('closing')
  // A message from elsewhere counts as an announcement, priority 4, so the calendar's notice has
  // to wait until it is cleared.
  $flash.error('Roster retrieval failed.')
  await showNotices()
  expect(said()).toBe('Roster retrieval failed.')
  $flash([])
  await showNotices()
  expect(said()).toMatch(/^Roster selection ends/)
})

it('shows for four hours that roster selection has ended', async () => {
  vi.useFakeTimers({ shouldAdvanceTime: true })
  listen('flash:message', (_, acknowledge) => acknowledge())
  const { showNotices, said } = await showLineup('report-late')
  await showNotices()
  expect(said()).toMatch(/^Roster selection ended/)
  vi.advanceTimersByTime(3 * HOUR)
  expect(said()).toMatch(/^Roster selection ended/)
  // This completes the four hours: 3 + 1.
  vi.advanceTimersByTime(HOUR)
  expect(said()).toBe('')
  vi.useRealTimers()
})

it.each([
  ['live', ['Scoring in progress.']],
  ['between-rounds', []],
])('says once that scoring is in progress, if golfers are on the course: %s', async (scene, toasts) => {
  vi.useFakeTimers({ shouldAdvanceTime: true })
  const phone = installPhone('google')
  const { showNotices, sent } = await showLineup(scene)
  const isAsked = () => sent.some(({ path }) => path.includes('live'))
  // The second turn would add another toast if the first one hadn't been remembered.
  for (let turn = 0; turn < 2; turn++) {
    await showNotices()
    // `showNotices` doesn't wait for the live scores, so wait for their request here and then give
    // the reply time to arrive.
    await vi.waitUntil(isAsked)
    await vi.advanceTimersByTimeAsync(3000)
  }
  expect(phone.shown.toasts.map(({ text }) => text)).toEqual(toasts)
  vi.useRealTimers()
})
