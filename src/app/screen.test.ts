/*
 * Mounts a cached screen with two sets of callbacks, hides it and shows it again, then compares
 * the order of calls.
 */
import { expect, it } from 'vitest'
import { createApp, defineComponent, h, KeepAlive, nextTick, ref } from 'vue'
import { onScreen } from './screen'

it('runs callbacks in the order of their registration, even when a cached screen comes back', async () => {
  const told: string[] = []
  const Screen = defineComponent(() => {
    for (const name of ['a', 'b']) {
      onScreen({ entering: () => void told.push(`${name} in`), leaving: () => void told.push(`${name} out`) })
    }
    return () => h('div')
  })
  const visible = ref(true)
  createApp(() => h(KeepAlive, () => (visible.value ? h(Screen) : undefined))).mount(
    document.createElement('div'),
  )
  // `KeepAlive` keeps the hidden screen, so its setup doesn't run again and the same callbacks
  // must serve the return.
  visible.value = false
  await nextTick()
  visible.value = true
  await nextTick()
  expect(told).toEqual(['a in', 'b in', 'a out', 'b out', 'a in', 'b in'])
})
