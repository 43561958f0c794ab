import { ask } from '@/components/layout/popup'
import { memberId, useOrderBook } from './OrderBook'

/**
 * Asks the signed-in member about purchases that a visitor has made on this phone: they may have remembered their old
 * account only later. Returns true if the purchases are theirs.
 */
export async function askWhoBought(): Promise<boolean> {
  const book = useOrderBook()
  const purchases = book.fromVisitors()
  const id = memberId()
  if (!purchases.length || id === undefined) return false
  const names = purchases.map(({ name }) => `"${name}"`).join(' and ')
  const answer = await ask({
    title: 'Was This You?',
    text: `Somebody has bought ${names} on this phone without signing in. If it was you, you get it now.`,
    choices: { no: 'Not Me', yes: 'It Was Me' },
    until: ['event:logout'],
  })
  if (!answer || memberId() !== id) return false
  book.claim(purchases, answer === 'yes')
  return answer === 'yes'
}
