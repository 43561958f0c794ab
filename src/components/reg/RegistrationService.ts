import { defineStore } from 'pinia'

/** Signing up a new team. Not possible in the app yet. */
export const useRegistrationService = defineStore('RegistrationService', () => {
  /** Rejects with the reason when the member may not buy this entry package. */
  async function canPurchase(_sku: string): Promise<void> {
    throw new Error('Product not found.')
  }

  return { canPurchase }
})
