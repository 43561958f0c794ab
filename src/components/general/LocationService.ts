import { defineStore } from 'pinia'

export type Geodata = Record<string, unknown> & { latitude: number; longitude: number }

/** Where the device is. It isn't asked yet. */
export const useLocationService = defineStore('LocationService', () => {
  /** The last known place, at once; nothing when there is none. */
  const getGeodata = (): Geodata | undefined => undefined

  return { getGeodata }
})
