/** Names of the ways to pay: by card, or in a phone's store. The server uses the same names. */
export const PaymentConstants = {
  AMAZON: 'Amazon',
  ANDROID: 'Android',
  APPLE: 'iOS',
  GOOGLE: 'Google',
  PAYPAL: 'PayPal',
  SAMSUNG: 'Samsung',
  WINDOWS: 'Windows',
  /** Payment by card, which the game's own server charges. */
  DEFAULT: 'Web',
} as const
