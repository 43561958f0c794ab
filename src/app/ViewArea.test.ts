import { createApp, defineComponent, h, nextTick, ref, type Component } from 'vue'
import { createMemoryHistory, createRouter, type Router } from 'vue-router'
import { describe, expect, it } from 'vitest'
import { records } from './router'
import { onScreen } from './screen'
import { usePlace } from './usePlace'
import ViewArea from './ViewArea.vue'

let born = 0
let signals: string[] = []

/**
 * A screen that shows its address and a serial number. A new screen gets a new number; a cached one keeps its number.
 */
const screen = (frame: boolean): Component =>
  defineComponent(() => {
    const { state, params } = usePlace()
    const number = ref(++born)
    onScreen({ entering: () => signals.push(`+${state}`), leaving: () => signals.push(`-${state}`) })
    return () =>
      h('div', { class: 'ion-page' }, [
        h('b', `${state}${params.teamId ? ` ${params.teamId}` : ''} #${number.value}`),
        frame ? h(ViewArea) : '',
      ])
  })

async function launch(): Promise<{ go: (address: string) => Promise<string[]>; router: Router }> {
  born = 0
  signals = []
  document.documentElement.dataset.animations = 'off'
  const router = createRouter({
    history: createMemoryHistory(),
    routes: records((row) => () => Promise.resolve(screen(row.frame))),
  })
  const page = document.createElement('div')
  createApp(ViewArea).use(router).mount(page)
  return {
    router,
    go: async (address) => {
      signals = []
      await router.push(address)
      for (let turn = 0; turn < 10; turn++) await nextTick()
      return [...page.querySelectorAll('b')].map((title) => title.textContent!)
    },
  }
}

describe('view areas', () => {
  it('keep a team’s frame while its screens change, and create a new one for another team', async () => {
    const { go } = await launch()
    expect(await go('/member/team/17/roster')).toEqual([
      'member #1',
      'member.team 17 #2',
      'member.team.roster 17 #3',
    ])
    expect(await go('/member/team/17/boxscore')).toEqual([
      'member #1',
      'member.team 17 #2',
      'member.team.boxscore 17 #4',
    ])
    expect(signals).toEqual(['-member.team.roster', '+member.team.boxscore'])
    expect(await go('/member/team/17/roster')).toEqual([
      'member #1',
      'member.team 17 #2',
      'member.team.roster 17 #3',
    ])
    expect(await go('/member/team/18/roster')).toEqual([
      'member #1',
      'member.team 18 #5',
      'member.team.roster 18 #6',
    ])
    expect(await go('/member/team/17/roster')).toEqual([
      'member #1',
      'member.team 17 #7',
      'member.team.roster 17 #8',
    ])
  })

  it('show other screens again as they were left, but create the member’s frame anew', async () => {
    const { go } = await launch()
    expect(await go('/auth/login')).toEqual(['auth #1', 'auth.login #2'])
    expect(await go('/member/teams')).toEqual(['member #3', 'member.teams #4'])
    expect(await go('/member/settings')).toEqual(['member #3', 'member.settings #5'])
    expect(await go('/member/teams')).toEqual(['member #3', 'member.teams #4'])
    expect(await go('/auth/login')).toEqual(['auth #1', 'auth.login #2'])
    expect(signals).toEqual(expect.arrayContaining(['-member', '-member.teams', '+auth', '+auth.login']))
    expect(await go('/member/teams')).toEqual(['member #6', 'member.teams #7'])
  })

  it('show another screen in a cached frame without activating the former one', async () => {
    const { go } = await launch()
    await go('/auth/login')
    await go('/auth/join')
    await go('/member/teams')
    await go('/auth/login')
    expect(signals.filter((signal) => signal.includes('auth'))).toEqual(['+auth', '+auth.login'])
  })
})
