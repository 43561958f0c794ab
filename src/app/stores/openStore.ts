import { useSettingsService } from '@/app/settings/SettingsService'
import { useCacheService, type Store } from './CacheService'
import { stores, type StoreName } from './stores'

/**
 * Opens a service's cache store with its options from `stores`. Returns `undefined` when the device keeps no data.
 */
export function openStore(name: StoreName): Store | undefined {
  const tidy = 'tidy' in stores[name] && useSettingsService().online
  return useCacheService().initialize(name, tidy)
}
