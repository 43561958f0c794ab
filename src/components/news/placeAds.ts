/** Rows of a list with the numbers of ads between them, after the rows named; a shorter list ends with the first. */
export function placeAds<T>(rows: T[], after: number[]): { row?: T; ad?: number }[] {
  if (rows.length < after[0]!) return [...rows.map((row) => ({ row })), { ad: 1 }]
  return rows.flatMap((row, index) => {
    const ad = after.indexOf(index + 1) + 1
    return ad ? [{ row }, { ad }] : [{ row }]
  })
}
