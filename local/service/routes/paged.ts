/** Returns one page of a list. Pages are counted from 1. A page after the end is empty. */
export function paged<T>(list: T[], params: URLSearchParams, size = params.get('limit')) {
  const limit = count(size, 20)
  const current = count(params.get('page'), 1)
  return {
    page: { current, total: Math.max(1, Math.ceil(list.length / limit)) },
    items: list.slice((current - 1) * limit, current * limit),
  }
}

function count(text: string | null, otherwise: number): number {
  return /^[1-9]\d{0,5}$/.test(text ?? '') ? Number(text) : otherwise
}
