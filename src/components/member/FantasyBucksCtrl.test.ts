import { beforeEach, expect, it, vi } from 'vitest'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useLoginService } from '@/components/login/LoginService'
import { moveBucks } from '../../../local/service/world/orders'
import { openPage, openScreen } from '../../../tests/openScreen'
import { playAs } from '../../../tests/playAs'
import fantasybucks from './fantasybucks.vue'
import { FantasyBucksCtrl } from './FantasyBucksCtrl'

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-06-12T14:05:00') })
  return () => vi.useRealTimers()
})

async function open(user: string, team: string) {
  const server = await playAs(user, team)
  const { screen } = await openScreen('/member/fantasybucks', FantasyBucksCtrl)
  const ids = () => screen.rows.value.map(({ id }) => id)
  return { ...server, ...screen, ids }
}

it('lists all that was earned and spent, and adds the newest entry when the balance changes', async () => {
  const { world, sent, ids, rows, balance, hasMore, loadMore, doRefresh } = await open('rich', '1519')
  await vi.waitUntil(() => ids().length)
  expect(ids()).toHaveLength(20)
  for (const isMore of [true, true, false]) {
    expect(hasMore.value).toBe(isMore)
    if (isMore) await loadMore()
  }
  const member = [...world.members.values()].find(({ fantasybucks }) => fantasybucks === 6500)!
  const since = Date.parse('2026-06-12T14:05:00Z') - 90 * 86_400_000
  const all = () => world.bucks.filter((row) => row.member === member.id && row.date >= since)
  expect(ids()).toEqual(all().map(({ id }) => id))

  moveBucks(world, member, -400, 'Trades purchased')
  useLoginService().updateMember({ fantasybucks: 6100 })
  await vi.waitUntil(() => rows.value[0]!.amount === -400)
  expect([balance.value, ids().length]).toEqual([6100, all().length])

  sent.length = 0
  await doRefresh()
  expect(sent.filter(({ path }) => path.endsWith('/fantasybucks/'))).toHaveLength(1)
  useSettingsService().setOnline(false)
  await doRefresh()
  expect(ids().slice(0, 2)).toEqual(['600001', '501099'])
})

it('shows what was spent with a minus sign, and what is left', async () => {
  await playAs('rowan', '1501')
  const { read } = await openPage('/member/fantasybucks', fantasybucks)
  await vi.waitUntil(() => read().includes('Ball markers'))
  expect(read()).toMatch(/Ball markers, set of four −130 .* Complete entry 200 Available: 250$/)
})

it('shows no entries of the member who was signed in before', async () => {
  const { ids } = await open('rich', '1519')
  await vi.waitUntil(() => ids().length)
  const next = await open('noteam', '')
  expect(next.ids()).toEqual([])
  await vi.waitUntil(() => next.status.value !== 'loading')
  expect([next.status.value, next.ids()]).toEqual(['ready', []])
})
