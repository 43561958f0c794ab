/*
 * Follows the text of a mounted counter while fake time passes, first from zero and then through
 * two changes of its value.
 */
import { expect, it, vi } from 'vitest'
import { createApp, h, nextTick, ref } from 'vue'
import CountTo from './CountTo.vue'

it('counts to the value within a second, and jumps to a value that comes meanwhile', async () => {
  vi.useFakeTimers()
  const to = ref<number>(37)
  const place = document.createElement('div')
  createApp(() => h(CountTo, { to: to.value, suffix: '%' })).mount(place)
  const seen = async (ms: number) => {
    await vi.advanceTimersByTimeAsync(ms)
    return place.textContent
  }
  // After 800 ms, 32 is eight steps of 4; steps of 3.7 would give 29.6.
  expect([await seen(0), await seen(100), await seen(700), await seen(500)]).toEqual([
    '0%',
    '4%',
    '32%',
    '37%',
  ])
  to.value = 1012.5
  // A tenth of the way from 37 to 1012.5: 37 + 97.55.
  expect(await seen(100)).toBe('134.55%')
  to.value = 2000
  await nextTick()
  expect(await seen(0)).toBe('2,000%')
  vi.useRealTimers()
})
