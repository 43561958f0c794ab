/** The ways to pay with money. The server and the settings use the same names. */
export const PaymentConstants = {
  AMAZON: 'Amazon',
  ANDROID: 'Android',
  APPLE: 'iOS',
  GOOGLE: 'Google',
  PAYPAL: 'PayPal',
  SAMSUNG: 'Samsung',
  WINDOWS: 'Windows',
  /** Payment by card. It goes to the game's own server. */
  DEFAULT: 'Web',
} as const
