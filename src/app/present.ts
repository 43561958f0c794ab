/** After this time, in ms, a member may have changed something on another device. */
const STAYS_PRESENT = 5000

let lastOrder = -Infinity

/**
 * True if the server's answer to a question asked at this time (ms) still holds, so that a payment needn't wait for it
 * again.
 */
export function isPresent(asked = 0): boolean {
  const age = Date.now() - asked
  // If somebody has set the phone's clock back since, the age is negative.
  return age >= 0 && age < STAYS_PRESENT && asked > lastOrder
}

/** Call this after an order was sent. It may have changed everything, even if its reply got lost. */
export const noteOrder = (): void => void (lastOrder = Date.now())
