/*
 * Reduces an event's name and fields to one category, one label and one number. The category comes
 * from the fields, else from the table of event names, else it is `user`. A `title` settles the
 * label; otherwise the fields are scanned in order.
 */
import { isRecord } from '@/app/readers'

const categories: Record<string, string[]> = {
  app: ['app_rate', 'app_update'],
  sale: [
    'refund',
    'add_payment_info',
    'add_to_cart',
    'begin_checkout',
    'remove_from_cart',
    'select_item',
    'select_promotion',
    'spend_virtual_currency',
    'view_cart',
    'view_item',
    'view_item_list',
    'view_promotion',
  ],
  page: ['download', 'page_view', 'screen_view', 'search', 'select_content', 'share', 'view_search_results'],
}

interface Summary {
  category: string
  label?: string
  value?: number
}

/** Converts an event for trackers that take a category, a label and a value instead of named fields. */
export function summarise(name: string, data: unknown): Summary {
  const fields = isRecord(data) ? data : {}
  const known = Object.keys(categories).find((category) => categories[category]!.includes(name))
  const category = typeof fields.category === 'string' ? fields.category : (known ?? 'user')
  let value = figure(fields.value)
  if (typeof fields.title === 'string') return { category, label: fields.title, value }

  let label: string | undefined
  for (const [field, content] of Object.entries(fields)) {
    // The first label found stands, except that a later `name` may still replace it.
    if (label && field !== 'name') continue
    const number = figure(content)
    if (number !== undefined && value === undefined) {
      // Without a usable `value` field, the first number met supplies both parts: `{ stars: 3 }`
      // becomes the label `stars` and the value 3.
      label = field
      value = number
    } else if (typeof content === 'string' && content) label = content
  }
  return { category, label, value }
}

function figure(value: unknown): number | undefined {
  if (typeof value === 'number') return value
  // Texts such as `-1` or `1e3` don't count as figures, nor does an empty one, which `Number`
  // would turn into 0.
  return typeof value === 'string' && /^\d+(\.\d+)?$/.test(value) ? Number(value) : undefined
}
