import type { Component } from 'vue'
import type { Screen } from '@/app/router'
import StartScreen from '@/components/splash/index.vue'

/** Loads a screen's code. The start screen is part of the app's main script. */
export const load =
  ({ state, template }: Screen) =>
  async (): Promise<{ default: Component }> => {
    if (state === 'splash') return { default: StartScreen }
    const { screens } = await (state.startsWith('member')
      ? import('./memberScreens')
      : import('./visitorScreens'))
    return screens[`../components/${template}.vue`]!()
  }
