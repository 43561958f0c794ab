import { createApp, defineComponent, h, KeepAlive, nextTick, provide, ref, type Component } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { placeKey } from '@/app/usePlace'
import { fetchCleaner } from '@/components/markup/cleaner'
import { createMemberFrame } from '@/components/member/createMemberFrame'
import { memberKey } from '@/components/member/useMember'

/** Shows `content` at this address, inside the frame of the signed-in member. */
async function openAsMember(address: string, params: Record<string, string>, content: Component, state = '') {
  const routes = [{ path: '/:rest(.*)*', component: { render: () => null } }]
  const router = createRouter({ history: createMemoryHistory(), routes })
  await router.push(address)
  /** A test sets this to false when the member goes to another screen, and to true when they return. */
  const isShown = ref(true)
  const Member = defineComponent(() => {
    provide(memberKey, createMemberFrame())
    provide(placeKey, { state, address, template: '', params, query: {} })
    return () => h(KeepAlive, () => (isShown.value ? h(content) : undefined))
  })
  const root = document.createElement('div')
  createApp(Member).use(router).mount(root)
  return { root, router, isShown }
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
  const { router, isShown } = await openAsMember(address, params, inFrame(Page, frame), state)
  return { screen, router, isShown }
}

const inFrame = (page: Component, frame: () => unknown) =>
  defineComponent(() => {
    frame()
    return () => h(page)
  })

/**
 * Opens a signed-in member's screen with its page, so that a test can read the page and tap on it. `frame` is the
 * setup of a frame around the screen, and `state` the screen's name in the route table.
 */
export async function openPage(
  address: string,
  page: Component,
  params: Record<string, string> = {},
  frame: () => unknown = () => {},
  state = '',
) {
  // News need this code. If it loaded after the test, it would fail without the page.
  await fetchCleaner()
  const { root, router } = await openAsMember(address, params, inFrame(page, frame), state)

  /** Returns the button, link or row with this text or label. If there is none, returns one that begins with it. */
  function find(name: string): (HTMLButtonElement & { href?: string }) | undefined {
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
    /** Returns the texts of all elements that match this CSS selector. */
    rows: (selector: string) => [...root.querySelectorAll(selector)].map(textOf),
    /** Returns the labels of buttons and icons without a text, as screen readers read them. */
    labels: (selector = '') =>
      [...root.querySelectorAll(`${selector} [aria-label]`)].map((one) => one.getAttribute('aria-label')),
    async tap(name: string): Promise<void> {
      find(name)!.click()
      await nextTick()
    },
  }
}

/**
 * Returns all texts of an element in one line, with a space between those of different elements. It reads the markup,
 * because Ionic's elements hide their children from `childNodes`.
 */
export function textOf({ innerHTML }: Element): string {
  const texts = innerHTML.replace(/<!--.*?-->/gs, '').replace(/<[^>]+>/g, ' ')
  return texts
    .replace(/&nbsp;/g, ' ')
    .replace(/&amp;/g, '&')
    .replace(/\s+/g, ' ')
    .trim()
}
