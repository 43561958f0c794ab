/*
 * Runs each access code through the predicates of access.ts and compares those that apply with the
 * expected ones. `live` and `complete` are the groups that several rows build on.
 */
import { expect, it } from 'vitest'
import {
  buysTradePacks,
  followsScoring,
  isActive,
  isRestrictedByState,
  isShutOut,
  lacksPremium,
  needsUpgradePackage,
  refreshesAfterScoring,
  seesLiveScores,
  tradesFree,
  usesCertificates,
} from './access'

const live = [isActive, seesLiveScores, followsScoring]
const complete = [...live, buysTradePacks, usesCertificates]

it.each([
  ['no package yet', undefined, [needsUpgradePackage]],
  ['an alternative entry', 'A', [isShutOut, lacksPremium, needsUpgradePackage]],
  ['Basic', 'B', [isActive, refreshesAfterScoring, lacksPremium, needsUpgradePackage]],
  [
    'Starter',
    'S',
    [isActive, followsScoring, refreshesAfterScoring, lacksPremium, usesCertificates, needsUpgradePackage],
  ],
  ['Complete', 'C', complete],
  ['Unlimited', 'U', [...complete, tradesFree]],
  ['premium reports', 'M', [...complete, isRestrictedByState]],
  ['Rada Duzedi', 'H', [...complete, isRestrictedByState]],
  ['no packs of trades', 'R', [...live, needsUpgradePackage]],
  ['a disabled entry', 'D', [isShutOut, needsUpgradePackage]],
])('knows what a team can do with %s', (_, code, expected) => {
  const all = [...complete, isShutOut, refreshesAfterScoring, lacksPremium, needsUpgradePackage]
  // With the code R, `buysTradePacks` is false, so its negation `needsUpgradePackage` applies.
  // Without a code that is the only one left, since the others require a code.
  const rights = [...all, tradesFree, isRestrictedByState].filter((applies) => applies({ code }))
  // Sets make the order irrelevant, while a missing or an extra right still fails.
  expect(new Set(rights)).toEqual(new Set(expected))
})
