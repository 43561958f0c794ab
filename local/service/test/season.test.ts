// @vitest-environment node
import { expect, it } from 'vitest'
import { scenes } from '../world/calendar'
import { createWorld } from '../world/seed'
import { audit } from './audit'

const played = Object.keys(scenes).filter((scene) => scene !== 'canceled')

// Each reads some thousand replies.
it.each(played)('all replies agree, for every team, in the scene %s', { timeout: 60_000 }, (scene) => {
  expect(audit(createWorld(scene)).slice(0, 20)).toEqual([])
})
