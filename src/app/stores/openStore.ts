import { useSettingsService } from '@/app/settings/SettingsService'
import { useCacheService, type Store } from './CacheService'
import { stores, type StoreName } from './stores'

/**
 * Opens a service's cache store with the options from `stores`. Returns `undefined` if the device allows no storage.
 */
export function openStore(name: StoreName): Store | undefined {
  const tidy = 'tidy' in stores[name] && useSettingsService().online
  return useCacheService().initialize(name, tidy)
}
