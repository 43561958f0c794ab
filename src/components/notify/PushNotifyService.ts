import { defineStore } from 'pinia'

/** Push messages. No device is registered for them yet. */
export const usePushNotifyService = defineStore('PushNotifyService', () => {
  /** The kind of push service that this device has. */
  const canInitialize = (): string | false => false
  const shouldInitialize = (): boolean => false
  const isInitialized = (): boolean => false
  /** The member wants them, and they can come. */
  const isEnabled = (): boolean => false

  /** `force`: without the app's own question first. */
  async function init(_force = false): Promise<boolean> {
    throw new Error('Not supported.')
  }

  /** Shows a number on the app's icon; false where that can't be. */
  const badge = async (_count: number): Promise<number | false> => false

  /** Lets the phone be felt for so many ms; false where that can't be, or isn't wanted. */
  const vibrate = async (_length: number): Promise<boolean> => false

  return { canInitialize, shouldInitialize, isInitialized, isEnabled, init, badge, vibrate }
})
