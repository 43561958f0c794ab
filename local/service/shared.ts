import type { Faults } from './faults'
import type { Log } from './log'
import type { World } from './types'

/** Shared by the three servers. A reset replaces the world. */
export interface Service {
  /** The game's own origin. */
  url: string
  world: World
  faults: Faults
  log: Log
}
