import { bridge, type PressedAction, type Stop } from '@/bridge'

/** Actions of the home screen, pressed before the app could follow them. The oldest stands first. */
export const quickActionQueue: PressedAction[] = []

let stop: Stop | undefined

/** An iPhone hands over a press once, as early as it can. Android keeps it until it is asked. */
export function queueQuickActions(): void {
  const { quickActions } = bridge()
  if (quickActions?.kind === 'ios') stop = quickActions.onPress((action) => quickActionQueue.push(action))
}

/** Whoever follows the presses from now on calls this, and takes what waits. */
export function endQuickActionQueue(): void {
  stop?.()
  stop = undefined
}
