import { Keyboard } from '@capacitor/keyboard'
import type { KeyboardFacility } from '@/bridge/types'
import { subscription, ignoreFailure } from './subscription'

export function keyboardFacility(): KeyboardFacility {
  let moving = false
  void Keyboard.addListener('keyboardWillShow', () => void (moving = true))
  void Keyboard.addListener('keyboardDidShow', () => void (moving = false))
  void Keyboard.addListener('keyboardWillHide', () => void (moving = true))
  void Keyboard.addListener('keyboardDidHide', () => void (moving = false))

  return {
    hideAccessoryBar: () => ignoreFailure(Keyboard.setAccessoryBarVisible({ isVisible: false })),
    moving: () => moving,
    onShown: (listener) => subscription(Keyboard.addListener('keyboardDidShow', listener)),
    onHidden: (listener) => subscription(Keyboard.addListener('keyboardDidHide', listener)),
  }
}
