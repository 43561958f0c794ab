import { defineStore } from 'pinia'

/** Which advertisement led to this install. Nobody is asked yet. */
export const useCampaignTrackingService = defineStore('CampaignTrackingService', () => {
  const init = async (): Promise<boolean> => false
  const getData = (): string => ''

  return { init, getData }
})
