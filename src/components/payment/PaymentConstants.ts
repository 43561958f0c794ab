/** The ways to pay money, by the names under which the server and the settings know them. */
export const PaymentConstants = {
  AMAZON: 'Amazon',
  ANDROID: 'Android',
  APPLE: 'iOS',
  GOOGLE: 'Google',
  PAYPAL: 'PayPal',
  SAMSUNG: 'Samsung',
  WINDOWS: 'Windows',
  /** By card, to the game's own server. */
  DEFAULT: 'Web',
} as const
