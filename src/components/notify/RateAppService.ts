import { defineStore } from 'pinia'

/** Asks content members to rate the app. Nobody is asked yet. */
export const useRateAppService = defineStore('RateAppService', () => {
  /** Counts a good moment; every fifth is one to ask in. */
  function promptForRating(_force = false): void {}

  return { promptForRating }
})
