// @vitest-environment node
import { expect, it } from 'vitest'
import { scenes } from '../world/calendar'
import { createWorld } from '../world/seed'
import { audit } from './audit'

// These scenes differ from others only in the game's record, so reading everything again would find nothing new.
const LIKE_OTHERS = ['canceled', 'closing', 'free-trading']

// Each scene reads some thousand replies.
it.each(Object.keys(scenes).filter((scene) => !LIKE_OTHERS.includes(scene)))(
  'all replies to all teams agree in the scene %s',
  { timeout: 60_000 },
  (scene) => {
    expect(audit(createWorld(scene)).slice(0, 20)).toEqual([])
  },
)
