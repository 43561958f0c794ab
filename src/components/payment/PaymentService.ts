import { defineStore } from 'pinia'

/** Store purchases. None can be made yet. */
export const usePaymentService = defineStore('PaymentService', () => {
  async function init(): Promise<boolean> {
    throw new Error('No store selected to initialize.')
  }

  return { init }
})
