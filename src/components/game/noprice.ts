/** Removes the price that stores append to a product's name: "Annual Season Pass for $49.95". */
export function noprice(name: string | null | undefined): string {
  const text = name?.trim() ?? ''
  const price = text.indexOf(' for ')
  return price > 0 ? text.slice(0, price).trim() : text
}
