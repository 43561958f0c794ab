import type { Faults } from './faults'
import type { Log } from './log'
import type { World } from './types'

/** What the servers for the game, the blog and the controls share. After a reset, `world` is a new object. */
export interface Service {
  /** The origin of the game, for example "http://localhost:4173". */
  url: string
  world: World
  faults: Faults
  log: Log
}
