import { onScreen } from '@/app/screen'

const TAPS = 10
const WITHIN = 5000

/** A hidden button, which acts when it is tapped ten times within five seconds. */
export function useStaffSwitch(act: () => void) {
  let taps = 0
  let timer: ReturnType<typeof setTimeout> | undefined

  function forget(): void {
    clearTimeout(timer)
    timer = undefined
    taps = 0
  }

  onScreen({ leaving: forget })

  return function tap(): void {
    timer ??= setTimeout(forget, WITHIN)
    if (++taps < TAPS) return
    forget()
    act()
  }
}
