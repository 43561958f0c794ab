import { defineStore } from 'pinia'

/** Push messages. No device is registered for them yet. */
export const usePushNotifyService = defineStore('PushNotifyService', () => {
  const shouldInitialize = (): boolean => false

  async function init(): Promise<boolean> {
    throw new Error('Not supported.')
  }

  return { shouldInitialize, init }
})
