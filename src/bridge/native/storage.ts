import { Preferences } from '@capacitor/preferences'
import { SecureStoragePlugin } from 'capacitor-secure-storage-plugin'
import type { NativeStorage, SecureStorage } from '@/bridge/types'

export const storage: NativeStorage = {
  async get(key) {
    const { value } = await Preferences.get({ key })
    return value === null ? null : JSON.parse(value)
  },
  set: (key, value) => Preferences.set({ key, value: JSON.stringify(value) }),
}

export const secure: SecureStorage = {
  async get(key) {
    // Reading a missing key fails just as a broken key store does, so check first whether it exists.
    const { value: keys } = await SecureStoragePlugin.keys()
    return keys.includes(key) ? (await SecureStoragePlugin.get({ key })).value : null
  },
  async set(key, value) {
    await SecureStoragePlugin.set({ key, value })
  },
  async remove(key) {
    const { value: keys } = await SecureStoragePlugin.keys()
    if (keys.includes(key)) await SecureStoragePlugin.remove({ key })
  },
}
