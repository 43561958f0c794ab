import { expect, it, vi } from 'vitest'
import { createApp, defineComponent, h, nextTick } from 'vue'
import CompileHtml from './CompileHtml.vue'
import { offerOperations } from './operations'
import { own, type OwnText } from './ownText'

const upgrade = vi.fn()
let operations: ReturnType<typeof offerOperations>

function shown(value: string | OwnText): HTMLElement {
  const root = document.createElement('div')
  const screen = defineComponent({
    setup() {
      operations = offerOperations({ promptForUpgrade: upgrade })
      return () => h(CompileHtml, { value })
    },
  })
  createApp(screen).mount(root)
  return root
}

it("runs the operation of a link in the app's own text if the screen offers it", () => {
  const text = shown(own`<a data-run="promptForUpgrade">Upgrade</a> or <a data-run="call">call</a>`)
  expect([...text.querySelectorAll('a')].map((link) => link.textContent)).toEqual(['Upgrade'])
  text.querySelector('a')!.click()
  expect(upgrade).toHaveBeenCalledOnce()
})

it('shows a link as plain text once the screen no longer offers its operation', async () => {
  const text = shown(own`<a data-run="promptForUpgrade">Upgrade</a> today`)
  delete operations.promptForUpgrade
  await nextTick()
  expect(text.querySelector('a')).toBeNull()
  expect(text.textContent).toBe('Upgrade today')
})

it('shows markup from outside without its tags at first, and never uncleaned', () => {
  const text = shown('Denied.<br><img src=x onerror=alert(1)> &amp; <b onclick=alert(1)')
  expect(text.querySelectorAll('span *')).toHaveLength(0)
  expect(text.textContent).toBe('Denied.\n & <b onclick=alert(1)')
})
