import { getCurrentScope, onScopeDispose } from 'vue'
import type { PushMessage } from '@/bridge'

/** App-wide events, with the data that each carries. */
export interface AppEvents {
  'app:started': []
  'app:paused': []
  'app:active': []
  'app:online': []
  'app:offline': []
  'app:headshots': []
  /** The display mode changed. If a name is given, only this optional style sheet was switched on or off. */
  'app:theme': [name?: string]
  /** Another screen has been opened. */
  'screen:changed': []
  /** A notification has led to the screen that is already in view. It must load its data again. */
  'screen:outdated': []
  /**
   * The member has pulled the screen down. `loaded` resolves when the screen has its data, or has failed to get it. If it
   * turns out that they may see more now, call `again`.
   */
  'screen:refreshing': [loaded: Promise<unknown>, again: () => void]
  /** The current screen shows new content, because the member pulled to refresh or new entries have arrived. */
  'screen:refreshed': []
  /** The store has a newer version of the app. */
  'app:upgrade': []
  'app:download': []
  'app:update': []
  'battery:critical': []
  'battery:ok': []

  /** The server has done what a request asked for. `sent`: when it was sent, in ms. */
  'request:answered': [sent: number]
  /** The server hasn't answered a request, or has refused it, though the team has access. */
  'request:failed': []

  /** Parts of a server reply. `exchange` sends them to the services that use them. */
  'reply:announcement': [announcement: unknown]
  'reply:messages': [counts: unknown]
  'reply:member': [member: Record<string, unknown>]
  'reply:team': [team: Record<string, unknown>]
  'reply:sale': [sale: Record<string, unknown>]
  /** The server refused access, either to this team or because the sign-in has expired. */
  'reply:denied': []

  'event:login': []
  'event:logout': []
  /**
   * The member is asked whether to sign out. Listeners add what else would happen: "cancel your 2 pending trades".
   */
  'member:signOut': [steps: string[]]
  /**
   * The member is about to sign out. Listeners that still need the sign-in add their unfinished work to the list;
   * signing out waits for it.
   */
  'member:leaving': [unfinished: Promise<unknown>[]]
  /** The member's account is about to be loaded for an order. Listeners add changes that are still on their way. */
  'member:renewing': [unfinished: Promise<unknown>[]]
  'update:member': []
  'update:team': [team: { id: number | string }]
  'event:game': []
  'event:newteam': [team?: { id: number | string }]
  'event:newtime': []
  'event:newMessages': []
  'event:updateRoster': []
  'event:payment': []
  'event:consumed': []
  /** The order has become impossible while the member was entering their card. */
  'order:stopped': []
  /** The phone's store reports a paid purchase that isn't used yet. The member has to choose its team. */
  'event:unusedPurchase': []
  'event:notify': []
  /**
   * A push message about league messages arrived while the app is open. Without `team` it is for the selected team.
   */
  'push:messages': [message: PushMessage, team?: string]
  'news:player': []
  'news:game': []

  /** The member tapped a link in a text from the server. */
  'link:follow': [link: string, element: HTMLElement]

  'flash:message': [messages: unknown[], acknowledge: () => void]
  'flash:cleanup': [removed: unknown]
}

type Listener<Name extends keyof AppEvents> = (...args: AppEvents[Name]) => void

const listeners = new Map<keyof AppEvents, Set<Listener<never>>>()

/**
 * Listens until the returned function is called. In a component's setup it also ends with the component; in a service
 * it lasts as long as the app.
 */
export function listen<Name extends keyof AppEvents>(name: Name, listener: Listener<Name>): () => void {
  const all = listeners.get(name) ?? new Set()
  listeners.set(name, all)
  all.add(listener as Listener<never>)
  const stop = () => void all.delete(listener as Listener<never>)
  if (getCurrentScope()) onScopeDispose(stop)
  return stop
}

/** Calls all listeners at once, in the order in which they were added. */
export function broadcast<Name extends keyof AppEvents>(name: Name, ...args: AppEvents[Name]): void {
  for (const listener of [...(listeners.get(name) ?? [])]) {
    // An error in one listener must not keep the event from the others.
    try {
      ;(listener as Listener<Name>)(...args)
    } catch (error) {
      queueMicrotask(() => {
        throw error
      })
    }
  }
}

/** For tests, which create the app's services anew each time. */
export function forgetListeners(): void {
  listeners.clear()
}
