import type { Component } from 'vue'
import { fetchCleaner } from '@/components/markup/cleaner'
import MemberFrame from '@/components/member/index.vue'
import MyTeams from '@/components/member/teams.vue'

// The news on My Teams has markup: coming after the words, it would move what stands below them.
fetchCleaner().catch(() => {})

type Loaded = { default: Component }

/**
 * The signed-in part of the app: its frame and My Teams in one file, and from there the way to all other
 * screens, which needn't bring what these two have brought.
 */
export const screens: Record<string, () => Promise<Loaded>> = {
  ...import.meta.glob<Loaded>([
    '../components/**/[a-z]*.vue',
    '!../components/{splash,login}/*',
    '!../components/member/{index,teams}.vue',
  ]),
  '../components/member/index.vue': async () => ({ default: MemberFrame }),
  '../components/member/teams.vue': async () => ({ default: MyTeams }),
}
