// @vitest-environment node
import { expect, it } from 'vitest'
import { createWorld } from '../world/seed'
import { audit } from './audit'

// Each reads some thousand replies.
it.each([
  'announced',
  'picking',
  'last-days',
  'last-hours',
  'trading',
  'free-trading',
  'closing',
  'live',
  'between-rounds',
  'flex',
  'between-periods',
  'report-late',
])('all replies agree, for every team, in the scene %s', { timeout: 60_000 }, (scene) => {
  expect(audit(createWorld(scene)).slice(0, 20)).toEqual([])
})
