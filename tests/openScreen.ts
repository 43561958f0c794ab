import { createApp, defineComponent, h, nextTick, provide, type Component } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { placeKey } from '@/app/usePlace'
import { createMemberFrame } from '@/components/member/createMemberFrame'
import { memberKey } from '@/components/member/useMember'

/** Shows `content` at this address, inside the frame of the signed-in member. */
async function openAsMember(address: string, params: Record<string, string>, content: Component, state = '') {
  const routes = [{ path: '/:rest(.*)*', component: { render: () => null } }]
  const router = createRouter({ history: createMemoryHistory(), routes })
  await router.push(address)
  const Member = defineComponent(() => {
    provide(memberKey, createMemberFrame())
    provide(placeKey, { state, address, template: '', params, query: {} })
    return () => h(content)
  })
  const root = document.createElement('div')
  createApp(Member).use(router).mount(root)
  return { root, router }
}

/**
 * Opens a signed-in member's screen without its page. Returns the router and all that the screen's setup returns.
 * `frame` is the setup of a frame around the screen, for example `TeamCtrl` for a screen in a team's tabs. `state` is the
 * screen's name in the route table. Only controllers that serve several screens need it.
 */
export async function openScreen<Screen>(
  address: string,
  setup: () => Screen,
  params: Record<string, string> = {},
  frame: () => unknown = () => {},
  state = '',
) {
  let screen!: Screen
  const Page = defineComponent(() => {
    screen = setup()
    return () => null
  })
  const Frame = defineComponent(() => {
    frame()
    return () => h(Page)
  })
  const { router } = await openAsMember(address, params, Frame, state)
  return { screen, router }
}

/** Opens a signed-in member's screen with its page, so that a test can read the page and tap on it. */
export async function openPage(address: string, page: Component, params: Record<string, string> = {}) {
  const { root, router } = await openAsMember(address, params, page)

  /** Returns the button, link or row with this text or label. If there is none, returns one that begins with it. */
  function find(name: string): HTMLButtonElement | undefined {
    const targets = [...root.querySelectorAll<HTMLButtonElement>('a, button, ion-button')]
    const nameOf = (target: Element) => target.getAttribute('aria-label') ?? textOf(target)
    return targets.find((one) => nameOf(one) === name) ?? targets.find((one) => nameOf(one).startsWith(name))
  }

  /** Types into the first field of the page, and sends its form. */
  async function enter(text: string): Promise<void> {
    const field = root.querySelector('input')!
    field.value = text
    field.dispatchEvent(new Event('input'))
    await nextTick()
    field.form!.dispatchEvent(new Event('submit'))
    await nextTick()
  }

  return {
    root,
    router,
    find,
    enter,
    read: () => textOf(root),
    async tap(name: string): Promise<void> {
      find(name)!.click()
      await nextTick()
    },
  }
}

/** Returns all texts of an element in one line. Texts of different elements have a space between them. */
export function textOf(node: Node): string {
  if (node.nodeType === Node.COMMENT_NODE) return ''
  const text = node.childNodes.length ? [...node.childNodes].map(textOf).join(' ') : node.textContent!
  return text.replace(/\s+/g, ' ').trim()
}
