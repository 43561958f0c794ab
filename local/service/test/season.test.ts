// @vitest-environment node
import { expect, it } from 'vitest'
import { scenes } from '../world/calendar'
import { createWorld } from '../world/seed'
import { audit } from './audit'

// These have nothing of their own to read but the game record.
const LIKE_OTHERS = ['canceled', 'closing', 'free-trading']

// Each reads some thousand replies.
it.each(Object.keys(scenes).filter((scene) => !LIKE_OTHERS.includes(scene)))(
  'all replies agree, for every team, in the scene %s',
  { timeout: 60_000 },
  (scene) => {
    expect(audit(createWorld(scene)).slice(0, 20)).toEqual([])
  },
)
