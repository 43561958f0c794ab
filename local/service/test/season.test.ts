// @vitest-environment node
import { expect, it } from 'vitest'
import { scenes } from '../world/calendar'
import { createWorld } from '../world/seed'
import { audit } from './audit'

// In these scenes, only the game's record differs from other scenes. Reading all replies again would find nothing
// new.
const LIKE_OTHERS = ['canceled', 'closing', 'free-trading']

// Each scene needs time, because the test reads some thousand replies.
it.each(Object.keys(scenes).filter((scene) => !LIKE_OTHERS.includes(scene)))(
  'all replies to all teams agree in the scene %s',
  { timeout: 60_000 },
  (scene) => {
    expect(audit(createWorld(scene)).slice(0, 20)).toEqual([])
  },
)
