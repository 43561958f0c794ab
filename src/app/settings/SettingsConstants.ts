const env = import.meta.env

/** Set when the app is built. */
export const SettingsConstants = {
  DEBUG: env.VITE_DEBUG === 'true',
  /** Built for Google Play. Android devices then count as installed from there, unless they look like Amazon's. */
  IS_GOOGLE_PLAY: env.VITE_GOOGLE_PLAY === 'true',
  /** Minutes between two clean-ups of a cache store. */
  CACHE_FLUSH_INTERVAL: 60,
}
