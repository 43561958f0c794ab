import type { InjectionKey } from 'vue'

/** A frame with a side menu provides this to its screens. */
export interface SideMenu {
  toggle(): void
}

export const sideMenuKey: InjectionKey<SideMenu> = Symbol('side menu')
