import { defineStore } from 'pinia'

const unavailable = async (): Promise<never> => {
  throw new Error('Not ready.')
}

/** New page content between two releases in the stores. Not available yet, as in any browser. */
export const useUpdateService = defineStore('UpdateService', () => {
  const no = (): boolean => false
  function init(): void {}
  const checkForUpdate: () => Promise<boolean> = unavailable
  const update: () => Promise<boolean> = unavailable
  /** Starts the app anew on the waiting content; rejects when it goes on running instead. */
  const apply: () => Promise<boolean> = unavailable
  /** False once the server has said that this version of the app is too old. */
  const isCompatible = (): boolean => true
  /** Offers the new version, where no store does. */
  function showPrompt(): void {}

  return {
    isReady: no,
    isInitialized: no,
    init,
    shouldCheck: no,
    checkForUpdate,
    hasUpdate: no,
    canDownload: no,
    update,
    hasPending: no,
    apply,
    isCompatible,
    showPrompt,
  }
})
