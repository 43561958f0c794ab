import type { InjectionKey } from 'vue'

/** Offered by a frame with a side menu to the screens inside it. */
export interface SideMenu {
  toggle(): void
}

export const sideMenuKey: InjectionKey<SideMenu> = Symbol('side menu')
