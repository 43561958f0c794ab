import { defineStore } from 'pinia'
import { decipher, encipher } from '@/app/cipher'
import { logger } from '@/app/logger'
import { records } from '@/app/readers'
import { useCacheService } from '@/app/stores/CacheService'
import { openStore } from '@/app/stores/openStore'
import { useLoginService } from '@/components/login/LoginService'

const log = logger('CardService')

interface SavedCard {
  name?: string
  /** The card number without spaces. */
  number?: string
  type?: string
  /** The month and year in which the card expires. */
  exp?: string
}

/** The data of a payment card, as the card form sends it. Without the security code, which is never saved. */
interface CardFields {
  creditcardname?: string
  creditcardnumber?: string
  creditcardtype?: string
  creditcardexp?: string
}

/**
 * The payment cards that the member has saved on this device. They are encrypted with the member's token, so nobody
 * else can read them, and are deleted after two hours. The security code is never saved. No screen uses it so far.
 */
export const useCardService = defineStore('CardService', () => {
  const cache = useCacheService()
  const store = openStore('payment')

  function owner(): { key: string; token?: string } | undefined {
    const { id, token } = useLoginService().getMember() ?? {}
    return id ? { key: `/${id}`, token } : undefined
  }

  async function read(): Promise<SavedCard[]> {
    const { key, token = '' } = owner() ?? {}
    if (!key || cache.isExpired(store, key)) return []
    try {
      const kept = cache.get(store, key)
      const cards = typeof kept === 'string' ? JSON.parse(await decipher(kept, token)) : kept
      return records(cards).map(({ verif: _, ...card }) => card)
    } catch (reason) {
      log.warn('Saved cards cannot be read:', reason)
      return []
    }
  }

  /** Saved cards that haven't expired. */
  const getActive = async (): Promise<SavedCard[]> =>
    (await read()).filter(({ number, exp }) => number && !hasExpired(exp))

  let saving = Promise.resolve()

  /** Saves a card. Waits for the one before to be saved; otherwise one would overwrite the other. */
  const addOption = (fields: CardFields): Promise<void> =>
    (saving = saving.then(() => add(fields)).catch((reason) => log.warn('Card not saved:', reason)))

  async function add(fields: CardFields): Promise<void> {
    const { key, token } = owner() ?? {}
    const card = readCard(fields)
    if (!key || !token || !card.number || hasExpired(fields.creditcardexp)) return
    const cards = await read()
    const place = cards.findIndex(({ number }) => number === card.number)
    cards.splice(place < 0 ? cards.length : place, 1, card)
    const text = await encipher(JSON.stringify(cards), token)
    // Encryption takes a moment, and another member may have signed in meanwhile. Don't save the card then.
    if (owner()?.key === key) cache.set(store, key, text)
  }

  return { getActive, addOption, clearCache: () => cache.clear(store) }
})

function readCard(fields: CardFields): SavedCard {
  const { creditcardname, creditcardnumber, creditcardtype, creditcardexp } = fields
  const digits = (text?: string) => text?.replace(/\D/g, '') || text
  const card = {
    name: creditcardname,
    number: digits(creditcardnumber),
    type: creditcardtype,
    exp: digits(creditcardexp),
  }
  return Object.fromEntries(Object.entries(card).filter(([, text]) => text))
}

/** A card is valid until the end of its month. If the date can't be read, the card counts as valid. */
function hasExpired(exp = ''): boolean {
  const [, month, year] = /^(\d\d)\D*(\d{2,4})$/.exec(exp) ?? []
  if (!month || !year) return false
  const today = new Date()
  const century = year.length === 2 ? String(today.getFullYear()).slice(0, 2) : ''
  return Number(century + year + month) < today.getFullYear() * 100 + today.getMonth() + 1
}
