import type { Component } from 'vue'
import { fetchCleaner } from '@/components/markup/cleaner'
import MemberFrame from '@/components/member/index.vue'
import MyTeams from '@/components/member/teams.vue'

// Load this early: if the markup of the news on My Teams appeared later, it would move the content below.
fetchCleaner().catch(() => {})

type Loaded = { default: Component }

/**
 * The screens for members. Their frame and My Teams are in one file. The others load separately, and share the code of
 * these two.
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
