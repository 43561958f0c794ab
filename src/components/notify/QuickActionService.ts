import { defineStore } from 'pinia'

/** Actions on the app's icon. None are set up yet. */
export const useQuickActionService = defineStore('QuickActionService', () => {
  async function init(): Promise<boolean> {
    throw new Error('Not supported.')
  }

  /** Builds them anew for the member and the selected team. */
  function update(): void {}

  return { init, update }
})
