/*
 * Checks how the paged golfer list behaves with cached pages, overlapping requests, failures and
 * locks. `start` sets up a simulated server and loads the game first, then a test drives `load`
 * and `loadMore` and counts golfers, at 40 per page. Held replies let a test decide the order in
 * which answers arrive, and `sent` shows whether a request went out at all.
 */
import { computed, ref } from 'vue'
import { expect, it, vi } from 'vitest'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { startGameServer } from '../../../../tests/gameServer'
import { lockGolfers } from './lockGolfers'
import { useGolferPages, type GolferPages } from './useGolferPages'

async function start(scene?: string) {
  const server = startGameServer(scene)
  await useGameService().load()
  // Forgets the requests made for the game itself, so that tests count only those for golfers.
  server.sent.length = 0
  return server
}

const names = ({ golfers }: GolferPages) => golfers.value.map(({ name }) => name)
/**
 * A golfer listed twice makes the set of names smaller than the list.
 */
const isWhole = (pages: GolferPages) => new Set(names(pages)).size === pages.golfers.value.length

it('opens with all pages that the member has already seen, without a request', async () => {
  const { sent } = await start()
  const before = useGolferPages()
  await before.load()
  await before.loadMore()
  await before.loadMore()
  expect(before.golfers.value).toHaveLength(120)
  sent.length = 0
  // A second list starts empty, but the page count and the cache belong to the shared service, so
  // one `load()` brings back all 120.
  const pages = useGolferPages()
  await pages.load()
  expect(names(pages)).toEqual(names(before))
  expect(sent).toEqual([])
})

it('shows each golfer once, even if a refresh and the next page load at the same time', async () => {
  const { holdReplies } = await start()
  const pages = useGolferPages()
  await pages.load()
  const release = holdReplies('/player/')
  // `more` belongs to the list that the refresh replaces, so its golfers are dropped. `again`
  // waits for the refresh and adds the second page. With the last call that makes 40 + 40 + 40 =
  // 120.
  const more = pages.loadMore()
  const pull = pages.load(true)
  const again = pages.loadMore()
  release()
  await Promise.all([more, pull, again])
  await pages.loadMore()
  expect(pages.golfers.value).toHaveLength(120)
  expect(isWhole(pages)).toBe(true)
})

it('doesn’t count a page that failed to load', async () => {
  await start()
  const pages = useGolferPages()
  await pages.load()
  useSettingsService().setOnline(false)
  await expect(pages.loadMore()).rejects.toThrow()
  useSettingsService().setOnline(true)
  // The next page follows from the golfers on the screen, so the failed one is requested again: 40
  // + 40 = 80. Had it been counted, a page would be skipped.
  await pages.loadMore()
  expect(pages.golfers.value).toHaveLength(80)
})

it('shows the results for the text that was typed last', async () => {
  const { holdReplies, sent } = await start()
  const keyword = ref('ma')
  const pages = useGolferPages({ keyword: () => keyword.value })
  const searches: [Promise<void>, () => void][] = []
  for (const letters of ['ma', ' brisk ']) {
    keyword.value = letters
    const answer = holdReplies('/player/')
    searches.push([pages.load(), answer])
    // Wait until this search has been sent before typing the next, so that each request is held by
    // its own release function.
    await vi.waitFor(() => expect(sent).toHaveLength(searches.length))
  }
  // Answers the newest search first. The late answer for "ma" then belongs to a list that is no
  // longer current and must not replace the result.
  for (const [search, answer] of searches.reverse()) {
    answer()
    await search
  }
  expect(names(pages)).toEqual(['Brisk, Tobin'])
})

it('locks golfers who have started to play if the member can pick one, and unlocks them after the week', async () => {
  const { replies } = await start('flex')
  const [list, choice] = [useGolferPages(), useGolferPages({ hasLocks: true })]
  await list.load()
  const { id } = list.golfers.value[0]!
  replies['liveplayers.cgi'] = { player: [{ RPPLAYERID: id, total: 0 }] }
  await choice.load()
  const locked = ({ golfers }: GolferPages) => golfers.value.filter((golfer) => golfer.locked)
  // The rows are on the screen already, so they must notice the change.
  const onScreen = computed(() => locked(choice))
  // `load()` doesn't wait for the locks, so right after it nobody is locked yet.
  expect(onScreen.value).toEqual([])
  await vi.waitFor(() => expect(onScreen.value).toMatchObject([{ id }]))
  // Both lists come from the same service, but each holds its own copies, so a lock in one doesn't
  // show in the other.
  expect(locked(list)).toEqual([])
  delete useGameService().getDetails().trading
  // Run again on the same rows, it must also remove locks that no longer apply, not just add new
  // ones.
  await lockGolfers(choice.golfers.value)
  expect(locked(choice)).toEqual([])
})

it('loads a list that failed as soon as the phone is online again', async () => {
  await start()
  useSettingsService().setOnline(false)
  const pages = useGolferPages()
  // A failed load doesn't reject. It only sets the status, which the list checks when the phone
  // comes online, so no second `load()` is needed here.
  await pages.load()
  expect(pages.status.value).toBe('failed')
  useSettingsService().setOnline(true)
  await vi.waitFor(() => expect(pages.golfers.value).toHaveLength(40))
})
