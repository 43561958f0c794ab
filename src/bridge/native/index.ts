import type { Bridge } from '../types'
import { browserBridge } from '../browser'

export async function nativeBridge(): Promise<Bridge> {
  return browserBridge()
}
