import { getCurrentScope, onScopeDispose } from 'vue'
import type { PushMessage } from '@/bridge'

/** What happens in the app and concerns more than one corner of it, with what is handed along. */
export interface AppEvents {
  'app:started': []
  'app:paused': []
  'app:active': []
  'app:online': []
  'app:offline': []
  'app:headshots': []
  /** The display mode changed; with a name when an optional theme sheet was switched. */
  'app:theme': [name?: string]
  /** What the screen in view shows has been brought up to date: by a pull, or with newer entries. */
  'screen:refreshed': []
  /** A new app version waits in the store. */
  'app:upgrade': []
  'app:download': []
  'app:update': []
  'battery:critical': []
  'battery:ok': []

  /** Common fields of a server reply, on their way to the service that owns them. */
  'reply:announcement': [announcement: unknown]
  'reply:messages': [counts: unknown]
  'reply:member': [member: Record<string, unknown>]
  'reply:team': [team: Record<string, unknown>]
  'reply:sale': [sale: Record<string, unknown>]
  /** Access denied: to this team, or to a sign-in that has ended. */
  'reply:denied': []

  'event:login': []
  'event:logout': []
  'update:member': []
  'update:team': [team: { id: number | string }]
  'event:game': []
  'event:newteam': [team?: { id: number | string }]
  'event:newtime': []
  'event:newMessages': []
  'event:updateRoster': []
  'event:payment': []
  'event:consumed': []
  'event:notify': []
  /** A push message about league messages, of a team or of the selected one, came while the app is in use. */
  'push:messages': [message: PushMessage, team?: string]
  'news:player': []
  'news:game': []

  /** A tapped link of a text that came from outside. */
  'link:follow': [link: string, element: HTMLElement]

  'flash:message': [messages: unknown[], acknowledge: () => void]
  'flash:cleanup': [removed: unknown]
}

type Listener<Name extends keyof AppEvents> = (...args: AppEvents[Name]) => void

const listeners = new Map<keyof AppEvents, Set<Listener<never>>>()

/**
 * Listens until the returned function is called. Called in a component's setup it ends with the
 * component; called in a service it lasts as long as the app.
 */
export function listen<Name extends keyof AppEvents>(name: Name, listener: Listener<Name>): () => void {
  const all = listeners.get(name) ?? new Set()
  listeners.set(name, all)
  all.add(listener as Listener<never>)
  const stop = () => void all.delete(listener as Listener<never>)
  if (getCurrentScope()) onScopeDispose(stop)
  return stop
}

/** Tells every listener at once, in the order in which they began to listen. */
export function broadcast<Name extends keyof AppEvents>(name: Name, ...args: AppEvents[Name]): void {
  for (const listener of [...(listeners.get(name) ?? [])]) {
    // One listener's fault must not keep the news from the others.
    try {
      ;(listener as Listener<Name>)(...args)
    } catch (error) {
      queueMicrotask(() => {
        throw error
      })
    }
  }
}

/** For tests, which build the app's services anew each time. */
export function forgetListeners(): void {
  listeners.clear()
}
