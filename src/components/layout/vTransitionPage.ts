/*
 * Stores the transition wanted for each element and, at a click, waits for the bridge to be ready,
 * has the phone play it and logs the result or the error.
 */
import type { Directive } from 'vue'
import { logger } from '@/app/logger'
import { bridge, type TransitionFacility } from '@/bridge'

const log = logger('TransitionPage')

interface Transition {
  type?: Parameters<TransitionFacility['play']>[0]
  direction?: string
}

async function play({ type = 'slide', direction }: Transition): Promise<void> {
  await bridge().signals.ready
  // A drawer takes the direction as its origin: 'left' becomes { origin: 'left', action: 'open' }.
  // A fade ignores it.
  const options = {
    fade: {},
    drawer: { origin: direction, action: 'open' as const },
    slide: { direction },
    flip: { direction },
    curl: { direction },
  }
  try {
    log.debug(`Success: ${await bridge().transitions?.play(type, options[type])}`)
  } catch (reason) {
    log.warn('Error:', reason)
  }
}

const wanted = new WeakMap<HTMLElement, Transition>()

/**
 * Plays the phone's own page transition at each tap: `v-transition-page="{ type: 'flip', direction: 'up' }"`. No
 * screen uses it so far.
 */
export const vTransitionPage: Directive<HTMLElement, Transition | undefined> = {
  mounted(element, { value = {} }) {
    wanted.set(element, value)
    // Reads the map at each click, so a changed binding needs no second listener.
    element.addEventListener('click', () => void play(wanted.get(element)!))
  },
  updated: (element, { value = {} }) => void wanted.set(element, value),
}
