import { expect, it, vi } from 'vitest'
import { createApp, defineComponent, h } from 'vue'
import CompileHtml from './CompileHtml.vue'
import { offerOperations } from './operations'
import { own, type OwnText } from './ownText'

const upgrade = vi.fn()

function shown(value: string | OwnText): HTMLElement {
  const root = document.createElement('div')
  const screen = defineComponent({
    setup() {
      offerOperations({ promptForUpgrade: upgrade })
      return () => h(CompileHtml, { value })
    },
  })
  createApp(screen).mount(root)
  return root
}

it("runs what a link of the app's own text names, where the screen offers it", () => {
  const text = shown(own`<a data-run="promptForUpgrade">Upgrade</a> or <a data-run="call">call</a>`)
  expect([...text.querySelectorAll('a')].map((link) => link.textContent)).toEqual(['Upgrade'])
  text.querySelector('a')!.click()
  expect(upgrade).toHaveBeenCalledOnce()
})

it('shows markup from outside as bare words at first, and never as it came', () => {
  const text = shown('Denied.<br><img src=x onerror=alert(1)> &amp; <b onclick=alert(1)')
  expect(text.querySelectorAll('span *')).toHaveLength(0)
  expect(text.textContent).toBe('Denied.\n & <b onclick=alert(1)')
})
