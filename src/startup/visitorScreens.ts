import type { Component } from 'vue'
import Tabs from '@/components/login/index.vue'
import SignIn from '@/components/login/form.vue'

type Loaded = { default: Component }

/** The screens for visitors. Frame and sign-in are in one file, the others load separately. */
export const screens: Record<string, () => Promise<Loaded>> = {
  ...import.meta.glob<Loaded>([
    '../components/{login,reg,contact,general,game}/**/[a-z]*.vue',
    '!../components/login/{index,form}.vue',
  ]),
  '../components/login/index.vue': async () => ({ default: Tabs }),
  '../components/login/form.vue': async () => ({ default: SignIn }),
}
