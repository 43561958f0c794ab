import { createApp, defineComponent, h, provide } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { placeKey } from '@/app/usePlace'
import { createMemberFrame } from '@/components/member/createMemberFrame'
import { memberKey } from '@/components/member/useMember'

/**
 * Opens a signed-in member's screen without its page. Returns the router and all that the screen's setup returns.
 * `frame` is the setup of a frame around the screen, for example `TeamCtrl` for a screen in a team's tabs.
 */
export async function openScreen<Screen>(
  address: string,
  setup: () => Screen,
  params: Record<string, string> = {},
  frame: () => unknown = () => {},
) {
  const routes = [{ path: '/:rest(.*)*', component: { render: () => null } }]
  const router = createRouter({ history: createMemoryHistory(), routes })
  await router.push(address)
  let screen!: Screen
  const Page = defineComponent(() => {
    screen = setup()
    return () => null
  })
  const Frame = defineComponent(() => {
    frame()
    return () => h(Page)
  })
  const Member = defineComponent(() => {
    provide(memberKey, createMemberFrame())
    provide(placeKey, { state: '', address, template: '', params, query: {} })
    return () => h(Frame)
  })
  createApp(Member).use(router).mount(document.createElement('div'))
  return { screen, router }
}
