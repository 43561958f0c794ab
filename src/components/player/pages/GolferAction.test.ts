/*
 * Mounts the button with a golfer and a choice, reads its label, then clicks it and counts the
 * picks. A golfer found by name can be picked even where `canPick` says no, and without a choice
 * there is no label at all.
 */
import { expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import type { GolferChoice } from './golferChoice'
import GolferAction from './GolferAction.vue'

const choice = (selected: number, canPick: boolean) =>
  ({ slot: 'B1', selected, canPick: () => canPick }) as unknown as GolferChoice

it.each([
  ['can be picked', { choice: choice(8, true) }, 'Pick Marsh, Alden'],
  ['has the place already', { choice: choice(7, true) }, 'In your lineup'],
  ['has started to play', { choice: choice(8, true), locked: true }, 'Locked'],
  ['can’t be picked now', { choice: choice(8, false) }, undefined],
  ['was found by name', { choice: choice(8, false), isFound: true }, 'Pick Marsh, Alden'],
  ['is only shown', { locked: true }, undefined],
])(
  'shows the right button for a golfer who %s',
  (_, { locked, ...props }: Record<string, unknown>, label) => {
    const onPick = vi.fn()
    // The id is a text while `selected` is a number, so 7 and "7" must count as the same golfer.
    const golfer = { id: '7', name: 'Marsh, Alden', locked }
    const page = document.createElement('div')
    createApp(GolferAction, { golfer, onPick, ...props }).mount(page)
    expect(page.querySelector('[aria-label]')?.getAttribute('aria-label')).toBe(label)
    page.querySelector('button')?.click()
    expect(onPick).toHaveBeenCalledTimes(label?.startsWith('Pick') ? 1 : 0)
  },
)
