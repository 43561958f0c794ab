import { Badge } from '@capawesome/capacitor-badge'
import type { BadgeFacility } from '@/bridge/types'

export const badge: BadgeFacility = {
  async set(count) {
    // Without a permission, `set` would make an iPhone ask for one, and it asks only once.
    const { display } = await Badge.checkPermissions()
    if (display === 'granted') await Badge.set({ count })
  },
}
