import { isRecord, list } from '@/app/readers'
import { isUnreachable, ServiceError } from '@/app/request'

interface Refusal {
  /** Texts to show to the member, one for each reason. */
  messages: string[]
  /** The fields that the server refused. */
  invalid: Record<string, true>
}

/** Maps a word in the server's refusal to the form field it is about and, optionally, the text to show instead. */
type Words = Record<string, [field: string, text?: string]>

/** Reads why the server refused a form. The server states reasons in several shapes. */
export function readRefusal(failure: unknown, words: Words, otherwise = (text: string) => text): Refusal {
  const refusal: Refusal = { messages: [], invalid: {} }
  for (const reason of reasonsOf(failure)) {
    const named = isRecord(reason) ? reason : { content: reason }
    if (named.content && named.name) refusal.invalid[String(named.name)] = true
    refusal.messages.push(explain(named.content))
  }
  refusal.messages = refusal.messages.filter(Boolean)
  return refusal

  function explain(text: unknown): string {
    if (typeof text !== 'string' || /^\d*$/.test(text.trim())) return 'Network error. Try again later.'
    const word = Object.keys(words).find((one) => new RegExp(`\\b${one}\\b`).test(text))
    if (!word) return otherwise(text)
    const [field, shown] = words[word]!
    refusal.invalid[field] = true
    return shown ?? text
  }
}

function reasonsOf(failure: unknown): unknown[] {
  if (!(failure instanceof ServiceError)) return [failure instanceof Error ? failure.message : failure]
  if (isUnreachable(failure)) return [failure.status]
  const { error } = failure.reply
  return error ? list(error) : [failure.message]
}
