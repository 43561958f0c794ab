import type { Bridge } from '../types'
import { browserSignals } from './signals'

export function browserBridge(): Bridge {
  return {
    platform: {
      name: 'web',
      native: false,
      version: '',
      model: '',
      manufacturer: '',
      virtual: false,
      installer: '',
      debugBuild: false,
    },
    signals: browserSignals(),
  }
}
