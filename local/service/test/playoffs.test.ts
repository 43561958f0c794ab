// @vitest-environment node
import { expect, it } from 'vitest'
import { createWorld } from '../world/seed'
import { audit } from './audit'

// Each reads some thousand replies.
it.each(['playoff-trading', 'playoffs-1', 'playoffs-2', 'playoffs-3', 'overlap', 'off-season', 'new-season'])(
  'all replies agree, for every team, in the scene %s',
  { timeout: 60_000 },
  (scene) => {
    // Cutting the list to 20 findings keeps the output of a failure short, and an empty list still
    // proves that there are none.
    expect(audit(createWorld(scene)).slice(0, 20)).toEqual([])
  },
)
