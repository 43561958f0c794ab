import type { Component } from 'vue'
import Tabs from '@/components/login/index.vue'
import SignIn from '@/components/login/form.vue'

type Loaded = { default: Component }

/** The signed-out part of the app, made like that of the signed in: sign-in first, the rest from there. */
export const screens: Record<string, () => Promise<Loaded>> = {
  ...import.meta.glob<Loaded>([
    '../components/{login,reg,contact,general,game}/**/[a-z]*.vue',
    '!../components/login/{index,form}.vue',
  ]),
  '../components/login/index.vue': async () => ({ default: Tabs }),
  '../components/login/form.vue': async () => ({ default: SignIn }),
}
