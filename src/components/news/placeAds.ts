/** Puts ads after the given rows. A shorter list has the first ad at its end. */
export function placeAds<T>(rows: T[], after: number[]): { row?: T; ad?: number }[] {
  if (rows.length < after[0]!) return [...rows.map((row) => ({ row })), { ad: 1 }]
  return rows.flatMap((row, index) => {
    const ad = after.indexOf(index + 1) + 1
    return ad ? [{ row }, { ad }] : [{ row }]
  })
}
