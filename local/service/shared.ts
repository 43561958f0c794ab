import type { Faults } from './faults'
import type { Log } from './log'
import type { World } from './types'

/** What the three hosts share. A reset replaces the world. */
export interface Service {
  /** The game's own origin. */
  url: string
  world: World
  faults: Faults
  log: Log
}
