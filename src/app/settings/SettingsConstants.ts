const env = import.meta.env

/** Fixed when the app is built. */
export const SettingsConstants = {
  DEBUG: env.VITE_DEBUG === 'true',
  /** Made for Google Play: any Android device without an Amazon sign then counts as its install. */
  IS_GOOGLE_PLAY: env.VITE_GOOGLE_PLAY === 'true',
  /** Minutes between two clean-ups of one cache store. */
  CACHE_FLUSH_INTERVAL: 60,
}
